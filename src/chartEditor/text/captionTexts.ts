// Which drawn texts are typed as plain text, and where each is kept in the chart.

import {
  type AgendaGraphicPart,
  type GanttGraphicPart,
  type GraphicId,
  parseGraphicId,
} from "../../chart/graphicId";
import {
  renameAgendaItem,
  setAgendaCellValue,
  setAgendaNumber,
} from "../../chartToolbar/commands/agendaItems";
import { ganttScaleOfPart } from "../../chartToolbar/items/selectionKinds";
import {
  type ChartModel,
  type GanttScaleKind,
  type GanttSpec,
  type Label,
  pointKey,
} from "../../kernel/model/chartModel";
import { isEmptyRecord, withoutUnset } from "../../kernel/model/specOverrides";
import { renameGrowth } from "../../kernel/values/growthTexts";
import { agendaNumberLabels } from "../../models/agenda/agendaNumbers";
import { setTableCell } from "../../models/gantt/ganttEdits";
import { labelPlainText, labelWithText } from "../../models/gantt/ganttLabels";
import type { EditorCore } from "../core/editorCore";

export interface CaptionText {
  text: string;
  /** Changes the model in which the text was looked up. */
  write(text: string): void;
}

/** Nothing for other parts, and for those that the chart no longer has. */
export function captionText(model: ChartModel, id: GraphicId): CaptionText | undefined {
  const { table, spec } = model;
  const part = parseGraphicId(id);
  switch (part?.kind) {
    case "caption":
      return {
        text: spec[part.caption]?.text ?? "",
        write: (text) => (spec[part.caption] = { ...spec[part.caption], text }),
      };
    case "axisTitle": {
      const axis = spec.axes?.[part.axis];
      return {
        text: axis?.title?.text ?? "",
        write: (text) =>
          (spec.axes = { ...spec.axes, [part.axis]: { ...axis, title: { ...axis?.title, text } } }),
      };
    }
    case "seriesLabel":
    case "legendEntry":
      return neverBlank(seriesName(model, part.seriesId));
    case "axis":
      return part.axis === "x" ? neverBlank(categoryName(model, part.tick)) : undefined;
    case "gantt":
      return spec.gantt && ganttText({ table, spec }, spec.gantt, part);
    case "agenda":
      return agendaText(model, part);
    default:
      return undefined;
  }
}

export function commitCaptionText({ document }: Pick<EditorCore, "document">, id: GraphicId, text: string) {
  // An agenda's next item may be typed right away, and needs its place.
  const atOnce = document.drawn.spec.type === "agenda";
  document.edit((draft) => captionText(draft, id)?.write(text), { atOnce });
}

function neverBlank(name: CaptionText | undefined): CaptionText | undefined {
  return name && { ...name, write: (text) => text.trim() && name.write(text) };
}

function seriesName({ table, spec }: ChartModel, seriesId: string): CaptionText | undefined {
  const series = table.series.find(({ id }) => id === seriesId);
  const write = (name: string) => {
    if (!series) return;
    renameGrowth(spec, series, name);
    series.name = name;
  };
  return series && { text: series.name, write };
}

function categoryName({ table: { categories } }: ChartModel, index = -1): CaptionText | undefined {
  return index in categories
    ? { text: categories[index], write: (name) => (categories[index] = name) }
    : undefined;
}

function ganttText(model: ChartModel, gantt: GanttSpec, part: GanttGraphicPart): CaptionText | undefined {
  const { table } = model;
  switch (part.part) {
    case "corner":
      return { text: table.corner ?? "", write: (text) => (table.corner = text) };
    case "scaleLabel": {
      const scale = ganttScaleOfPart(part);
      return scale && scaleLabel(gantt, scale);
    }
    case "colHead":
      return categoryName(model, part.column);
    case "row":
      return seriesName(model, part.entityId);
    case "text": {
      const { seriesId, column } = part;
      const row = table.series.findIndex(({ id }) => id === seriesId);
      if (row < 0 || gantt.cellKinds?.[pointKey(seriesId, column)]) return undefined;
      return {
        text: String(table.values[row]?.[column] ?? ""),
        write: (text) => setTableCell(table, row, column, text),
      };
    }
    case "bracket":
      return labelOf(gantt.brackets?.find(({ id }) => id === part.entityId));
    case "shadeLabel":
      return labelOf(gantt.shades?.find(({ id }) => id === part.entityId));
    case "footerLabel":
      return labelOf(gantt.footer?.milestones?.find(({ id }) => id === part.entityId));
    default:
      return undefined;
  }
}

function scaleLabel({ calendar }: GanttSpec, scale: GanttScaleKind): CaptionText | undefined {
  if (!calendar) return undefined;
  return {
    text: calendar.scales?.[scale]?.label ?? "",
    write(text) {
      const entry = withoutUnset({ ...calendar.scales?.[scale], label: text.trim() || undefined });
      calendar.scales = withoutUnset({
        ...calendar.scales,
        [scale]: isEmptyRecord(entry) ? undefined : entry,
      });
      if (isEmptyRecord(calendar.scales)) delete calendar.scales;
    },
  };
}

function labelOf(owner: { label?: Label } | undefined): CaptionText | undefined {
  return (
    owner && {
      text: labelPlainText(owner.label),
      write: (text) => (owner.label = labelWithText(owner.label, text)),
    }
  );
}

function agendaText(model: ChartModel, part: AgendaGraphicPart): CaptionText | undefined {
  const { table, spec } = model;
  const { agenda = { source: "manual" } } = spec;
  const ids = table.series.map(({ id }) => id);
  if (part.part === "separators" || !ids.includes(part.seriesId)) return undefined;
  const { seriesId } = part;
  const row = ids.indexOf(seriesId);
  const rebuilt = (text: string, rebuild: (text: string) => ChartModel): CaptionText => ({
    text,
    write: (typed) => Object.assign(model, rebuild(typed)),
  });
  if (part.part === "cell") {
    const { column } = part;
    const followsDeck =
      agenda.columns?.[column]?.place === "page" && agenda.source === "deck" && agenda.links?.[seriesId];
    if (followsDeck) return undefined;
    const cell = String(table.values[row]?.[column] ?? "");
    return rebuilt(cell, (text) => setAgendaCellValue(model, seriesId, column, text));
  }
  return part.part === "item"
    ? rebuilt(table.series[row].name, (text) => renameAgendaItem(model, seriesId, text))
    : rebuilt(agendaNumberLabels(ids, agenda)[row] ?? "", (text) => setAgendaNumber(model, seriesId, text));
}
