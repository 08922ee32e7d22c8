// node scripts/buildIconData.mjs [DIRECTORY]   writes the icons that people place on slides into
// DIRECTORY/icons/data (default dist/app), from Tabler Icons, Simple Icons and flag-icons.
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { ROOT } from "./setup.mjs";

const PACKAGES = join(ROOT, "node_modules");

/** Our category of each one of Tabler Icons. Its brand logos are left out: Simple Icons has them, filled. */
const TABLER_CATEGORIES = {
  interface: ["Badges", "Buttons", "Design", "Gestures", "Logic", "Shapes", "Symbols", "System"],
  text: ["Letters", "Math", "Numbers", "Text"],
  places: ["Buildings", "Map", "Vehicles"],
  tech: ["Computers", "Database", "Development", "Devices", "Electrical", "Version control"],
  arrows: ["Arrows"],
  media: ["Media", "Photography"],
  life: ["Animals", "Food", "Games", "Health", "Laundry", "Nature", "Sport", "Weather", "Zodiac"],
  documents: ["Charts", "Document", "Extensions"],
  commerce: ["Currencies", "E-commerce"],
  people: ["Communication", "Gender", "Mood"],
};
/**
 * Matches whole words at the start of a name: "user-plus" and "mood" count as people, "manual"
 * doesn't.
 */
const PERSON = /^(user|users|man|woman|friends|mood)(-|$)/;

/** Writes the three libraries, the search index and a record of what went into them. */
export function buildIconData(rootDirectory) {
  const leftOut = [];
  // The keys become the prefix of the ids in names.json, as in "tb:arrow-left". countryFlags also
  // fills leftOut, so the record below must be written after this.
  const libraries = { tb: tablerIcons(), si: brandLogos(), fl: countryFlags(leftOut) };
  const directory = join(rootDirectory, "icons", "data");
  mkdirSync(directory, { recursive: true });
  const write = (file, data) => writeFileSync(join(directory, file), JSON.stringify(data));
  write("tabler.json", libraries.tb);
  write("brands.json", libraries.si);
  write("flags.json", libraries.fl);
  write(
    "names.json",
    Object.entries(libraries).flatMap(([library, { icons }]) =>
      icons.map(({ n, d, c, t }) => ({ i: `${library}:${n}`, d, c, t })),
    ),
  );
  write("generation.json", {
    libraries: Object.fromEntries(
      Object.entries(libraries).map(([library, { upstream, icons }]) => [
        library,
        { upstream, icons: icons.length, filled: icons.filter((icon) => icon.f).length },
      ]),
    ),
    leftOut,
  });
}

/**
 * Joins three files of the package by icon name: the list with categories and tags, and the shapes
 * of the outline and filled variants.
 */
function tablerIcons() {
  const outlines = readJson("@tabler/icons/tabler-nodes-outline.json");
  const filled = readJson("@tabler/icons/tabler-nodes-filled.json");
  const categories = Object.entries(TABLER_CATEGORIES);
  const icons = [];
  for (const { name, category, tags } of Object.values(readJson("@tabler/icons/icons.json"))) {
    // An icon has to have an outline; the filled variant is optional.
    if (category === "Brand" || !outlines[name]) continue;
    // Without a filled variant f is undefined, and JSON.stringify drops the key. For c, the PERSON
    // test goes before the package's category, and a category that the table doesn't list falls to
    // "interface".
    icons.push({
      n: name,
      d: displayName(name),
      o: markup(outlines[name]),
      f: filled[name] && markup(filled[name]),
      t: searchTerms(tags),
      c: PERSON.test(name)
        ? "people"
        : (categories.find(([, sources]) => sources.includes(category))?.[0] ?? "interface"),
    });
  }
  return { upstream: version("@tabler/icons"), icons };
}

function brandLogos() {
  const icons = readJson("simple-icons/data/simple-icons.json").map(({ title, slug, hex, aliases = {} }) => {
    const svg = readFileSync(join(PACKAGES, "simple-icons", "icons", `${slug}.svg`), "utf8");
    // The aliases come in different shapes: aka and old are spread as they are, dup holds entries
    // with a title, and loc is an object whose values are the names.
    const otherNames = [
      ...(aliases.aka ?? []),
      ...(aliases.old ?? []),
      ...(aliases.dup ?? []).map((twin) => twin.title),
      ...Object.values(aliases.loc ?? {}),
    ];
    // Only the id gets hyphens for underscores; the file above is read under the unchanged slug.
    // The title element goes because d already has the name.
    return {
      n: slug.replaceAll("_", "-"),
      d: title,
      o: svgBody(svg).replace(/<title>.*?<\/title>/, ""),
      t: searchTerms(otherNames),
      c: "brand",
      h: `#${hex.toLowerCase()}`,
    };
  });
  return { upstream: version("simple-icons"), icons };
}

function countryFlags(leftOut) {
  const icons = [];
  for (const { code, name, capital, continent, flag_4x3: file } of readJson("flag-icons/country.json")) {
    const svg = readFileSync(join(PACKAGES, "flag-icons", file), "utf8");
    const body = svgBody(svg).replace(/>\s+</g, "><").trim();
    // Tested on the whole file, so that an id defined anywhere in it counts. A flag with gaps is
    // recorded by its id and skipped, and the build goes on.
    if (missingReferences(svg).length) {
      leftOut.push(`fl:${code}`);
      continue;
    }
    // svgBody drops the svg tag, so the viewBox has to be kept separately. Each flag must have
    // one: without a match, this line throws.
    const box = /viewBox="([^"]+)"/.exec(svg)[1];
    icons.push({ n: code, d: name, o: body, v: box, t: searchTerms([code, capital, continent]), c: "flag" });
  }
  return { upstream: version("flag-icons"), icons };
}

/** Ids that the artwork refers to but doesn't define: such a flag would draw with holes. */
function missingReferences(svg) {
  // Finds both ways of referring to an id, href="#a" and url(#a), and captures the bare "a".
  const references = [...svg.matchAll(/(?:href="#|url\(#)([^")]+)/g)].map((match) => match[1]);
  return references.filter((id) => !svg.includes(`id="${id}"`));
}

function displayName(name) {
  // "arrow-left" becomes "Arrow left"; only the first word gets a capital.
  const words = name.replaceAll("-", " ");
  return words[0].toUpperCase() + words.slice(1);
}

function searchTerms(terms) {
  // Drops missing terms, such as a flag without a capital, and turns numbers into text. "de",
  // "Berlin" and "Europe" give "de berlin europe"; with nothing left the result is undefined, and
  // the key is absent from the JSON.
  const known = terms.filter(Boolean).map((term) => String(term).toLowerCase());
  return known.length ? [...new Set(known)].join(" ") : undefined;
}

/**
 * Turns pairs of tag and attributes into markup: ["path", { d: "M0 0" }] gives <path d="M0 0"/>.
 * Elements are closed at once and values written unescaped, so it suits only flat shapes with
 * plain attribute values.
 */
function markup(nodes) {
  return nodes
    .map(([tag, attributes]) => {
      const text = Object.entries(attributes).map(([name, value]) => ` ${name}="${value}"`);
      return `<${tag}${text.join("")}/>`;
    })
    .join("");
}

function svgBody(svg) {
  // Looks for the end of the svg tag from "<svg" on, since an XML declaration before it would have
  // a ">" of its own.
  return svg.slice(svg.indexOf(">", svg.indexOf("<svg")) + 1, svg.lastIndexOf("</svg>"));
}

function version(name) {
  return readJson(`${name}/package.json`).version;
}

function readJson(file) {
  return JSON.parse(readFileSync(join(PACKAGES, file), "utf8"));
}

// Holds only when node is started with this script; build.mjs imports the function and passes its
// own directory. The fallback to "" is for a process without a script path.
if (import.meta.url === pathToFileURL(process.argv[1] ?? "").href)
  buildIconData(process.argv[2] ?? join(ROOT, "dist", "app"));
