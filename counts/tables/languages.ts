// How business tables are written in several languages: figures, periods and the words around them.
import type { Random } from "../../gallery/sweep/random";

export const MONTHS = {
  English: "Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec",
  "English in full": "January February March April May June July August September October November December",
  German: "Jan Feb Mär Apr Mai Jun Jul Aug Sep Okt Nov Dez",
  "German in full": "Januar Februar März April Mai Juni Juli August September Oktober November Dezember",
  French: "janv. févr. mars avr. mai juin juil. août sept. oct. nov. déc.",
  "French in full": "janvier février mars avril mai juin juillet août septembre octobre novembre décembre",
  Italian: "gen feb mar apr mag giu lug ago set ott nov dic",
  Spanish: "ene feb mar abr may jun jul ago sep oct nov dic",
  Dutch: "jan feb mrt apr mei jun jul aug sep okt nov dec",
  Portuguese: "jan fev mar abr mai jun jul ago set out nov dez",
  Swedish: "jan feb mar apr maj jun jul aug sep okt nov dec",
};

const list = (text: string) => text.split(", ");

export type Language = typeof English;

/** In units, "#" stands for the figure. A table has one of the separators between thousands throughout. */
const English = {
  thousands: [","],
  decimal: ".",
  percent: ["#%"],
  units: list("$#, €#, £#, EUR #, # EUR, # kg, # t"),
  scaled: [
    list("€#k, €#m, €#bn"),
    list("$#k, $#M, $#B"),
    list("€# thousand, €# million, €# billion"),
    list("# thousand USD, # million USD, # billion USD"),
  ],
  months: MONTHS.English,
  parts: list("Germany, Austria, Switzerland, Italy, France, Spain, Poland, Czechia, Sweden, Others"),
  measures: list("Revenue, Cost, EBIT, Employees, Margin, Price, Units sold"),
  /** What the first cell says: of names, of periods, or the unit of all figures. */
  headings: list("Region, Period, EUR m, in $ thousands"),
  /** What has numbers for names. */
  numbered: list("Shop, Postcode, Cost centre"),
  /** What may stand below the names: a caption, the word below the first of them, and the one below the last. */
  belowNames: [
    list("Unit, €m"),
    list("in EUR m, Actual"),
    list("Status, audited, plan"),
    list(", Actual, Budget"),
  ],
  totals: list("Total, Grand total, Sum"),
  titles: list("Revenue by segment, Revenue in EUR m, Table 1: Sales 2020-2025"),
  notes: list("Source: Company data, Source: Eurostat 2025, * preliminary, Note: figures are rounded"),
  missing: ["–", "-", "", "n/a", "n.a."],
};

const German: Language = {
  thousands: ["."],
  decimal: ",",
  percent: ["# %", "#%"],
  units: list("# €, € #, EUR #, # EUR, # kg, # t"),
  scaled: [list("# Tsd. €, # Mio. €, # Mrd. €"), list("# T€, # Mio. €, # Mrd. €")],
  months: MONTHS.German,
  parts: list("Deutschland, Österreich, Schweiz, Italien, Frankreich, Spanien, Polen, Schweden, Übrige"),
  measures: list("Umsatz, Kosten, EBIT, Mitarbeiter, Marge, Preis je Stück, Stück"),
  headings: list("Region, Zeitraum, in T€, in Mio. €"),
  numbered: list("Filiale, PLZ, Kostenstelle"),
  belowNames: [
    list("Einheit, T€"),
    list("in Mio. €, Ist"),
    list("Status, geprüft, Plan"),
    list(", Ist, Plan"),
  ],
  totals: list("Summe, Gesamt, Total, Gesamtsumme"),
  titles: list("Umsatz nach Bereichen, Umsatzentwicklung in T€, Tabelle 1: Umsatz 2020-2025"),
  notes: list("Quelle: Unternehmensangaben, Quelle: Statistisches Bundesamt 2025, * vorläufige Zahlen"),
  missing: ["–", "-", "", "k. A.", "n/a"],
};

const Swiss: Language = {
  ...German,
  thousands: ["’", "'"],
  decimal: ".",
  percent: ["#%", "# %"],
  units: list("CHF #, Fr. #, # CHF, # kg"),
  scaled: [list("CHF # Tsd., CHF # Mio., CHF # Mrd.")],
  headings: list("Region, Zeitraum, in TCHF, Mio. CHF"),
};

const French: Language = {
  thousands: ["\u202f", "\u00a0", " "],
  decimal: ",",
  percent: ["# %", "#\u00a0%"],
  units: list("# €, # EUR, EUR #, # kg, # t"),
  scaled: [list("# k€, # M€, # Md€")],
  months: MONTHS.French,
  parts: list("Allemagne, Autriche, Suisse, Italie, France, Espagne, Pologne, Suède, Autres"),
  measures: list("Ventes, Coûts, EBIT, Salariés, Marge, Prix, Unités"),
  headings: list("Région, Période, en k€, en M€"),
  numbered: list("Magasin, Code postal"),
  belowNames: [list("Unité, k€"), list("en M€, Réel"), list(", Réel, Budget")],
  totals: list("Total, Total général"),
  titles: list("Ventes par segment, Ventes en k€"),
  notes: list("Source : Insee, Source : données de l'entreprise, * provisoire"),
  missing: ["–", "-", "", "n/a", "n.d."],
};

export const LANGUAGES = { English, German, Swiss, French };

/** Periods that follow each other. */
export function periodNames(random: Random, count: number, months: string): string[] {
  const year = random.whole(2017, 2024);
  const first = random.whole(0, 11);
  const month = (i: number) => months.split(" ")[(first + i) % 12];
  const nameOf = random.pick([
    (i: number) => `${year + i}`,
    (i: number) => `${year + i}`,
    (i: number) => `FY${(year + i) % 100}`,
    (i: number) => `Q${(i % 4) + 1} ${year + Math.floor(i / 4)}`,
    month,
    month,
    (i: number) => `${month(i)} ${(year + Math.floor((first + i) / 12)) % 100}`,
  ]);
  return Array.from({ length: count }, (_, i) => nameOf(i));
}
