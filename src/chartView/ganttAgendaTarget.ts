/*
 * Turns the parsed id of a drawn Gantt or agenda part into its place in the model: a path, the
 * value found there, a node type and a key for selecting it. The kind of part decides where to
 * look; row ids are first resolved to series positions, and ids of shades, brackets and milestones
 * to positions in their lists. One helper builds the common shape, to which cells and rows add
 * their indexes. The result is undefined when the spec has no such chart or the row or entry is
 * not found. The model is only read.
 */
import type { AgendaGraphicPart, GanttGraphicPart } from "../chart/graphicId";
import type { RenderModel } from "../chart/layout/renderModel";
import type { GanttScaleKind, GanttSpec } from "../kernel/model/chartModel";
import type { GraphicContext, ModelNodeType, ModelPath } from "./chartViewState";

/** The place in the model of a part of a Gantt chart; undefined for grips and the empty timeline. */
export function ganttContext(part: GanttGraphicPart, model: RenderModel): GraphicContext | undefined {
  const { gantt } = model.spec;
  if (!gantt) return undefined;
  switch (part.part) {
    case "corner":
      return target(["table", "corner"], "GanttCorner", model.table.corner ?? "", "gantt:corner");
    case "colHead": {
      const { column } = part;
      const { categories } = model.table;
      // A part can name a column beyond the last category; its path would lead nowhere.
      if (column >= categories.length) return undefined;
      const group = `gantt:colHead:${column}`;
      return {
        ...target(["table", "categories", column], "GanttColumnHeader", categories[column], group),
        categoryIndex: column,
      };
    }
    case "row": {
      const seriesIndex = rowIndex(model, part.entityId);
      if (seriesIndex === undefined) return undefined;
      const path = ["spec", "gantt", "rows", part.entityId];
      // Row settings are keyed by id, not by position. A row without settings still gets its path,
      // with an empty object as the value.
      const value = gantt.rows?.[part.entityId] ?? {};
      return { ...target(path, "GanttRow", value, `gantt:row:${part.entityId}`), seriesIndex };
    }
    case "text":
    case "span":
    case "bar":
    case "ms":
      return cellContext(part, model, gantt);
    case "scale": {
      // Only undefined means the whole scale: cell 0 is a cell and gets a group of its own.
      const group = part.cell === undefined ? part.scale : `${part.scale}:${part.cell}`;
      return scaleContext(gantt, part.scale, `gantt:scale:${group}`);
    }
    case "scaleLabel":
      return scaleContext(gantt, part.entityId, `gantt:scaleLabel:${part.entityId}`);
    case "separators": {
      const path = ["spec", "gantt", "calendar", "separators"];
      return target(path, "GanttSeparators", gantt.calendar?.separators, "gantt:separators");
    }
    case "shade":
    case "shadeLabel":
    case "shadeEdge":
      return listContext(part, gantt.shades, ["spec", "gantt", "shades"], "GanttShade");
    case "bracket":
    case "bracketEdge":
      return listContext(part, gantt.brackets, ["spec", "gantt", "brackets"], "GanttBracket");
    case "footer":
    case "footerLabel":
    case "footerLine":
      return listContext(
        part,
        gantt.footer?.milestones,
        ["spec", "gantt", "footer", "milestones"],
        "GanttFooterMilestone",
      );
    case "divider":
    case "horizon":
    case "cell":
      return undefined;
  }
}

export function agendaContext(part: AgendaGraphicPart, model: RenderModel): GraphicContext | undefined {
  const { agenda } = model.spec;
  if (!agenda) return undefined;
  // Separators belong to the agenda as a whole, so they are answered before the lookup that needs
  // a row id.
  if (part.part === "separators") {
    const path = ["spec", "agenda", "rowSeparators"];
    return target(path, "AgendaSeparators", agenda.rowSeparators ?? {}, "agenda:separators:");
  }
  const seriesIndex = rowIndex(model, part.seriesId);
  if (seriesIndex === undefined) return undefined;
  const { table } = model;
  switch (part.part) {
    case "item": {
      const path = ["table", "series", seriesIndex, "name"];
      const group = `agenda:item:${part.seriesId}`;
      return { ...target(path, "AgendaItem", table.series[seriesIndex].name, group), seriesIndex };
    }
    case "number":
      // The path is the same for the number of every row; the selection group and the series index
      // tell them apart.
      return {
        ...target(["spec", "agenda"], "AgendaSpec", agenda, `agenda:number:${part.seriesId}`),
        seriesIndex,
      };
    case "cell": {
      const { column } = part;
      const value = table.values[seriesIndex]?.[column] ?? "";
      const group = `agenda:cell:${part.seriesId}:${column}`;
      return {
        ...target(["table", "values", seriesIndex, column], "AgendaCell", value, group),
        seriesIndex,
        categoryIndex: column,
      };
    }
  }
}

/**
 * Builds what all parts share. The path ["spec", "gantt", "rows", "r1"] gives property "r1" and
 * depth 4. Indexes that callers add afterwards are on the outer object only, not on its
 * focusGroup.
 */
function target(
  path: ModelPath,
  type: ModelNodeType,
  value: unknown,
  selectionGroup: string,
): GraphicContext {
  const own = { path, type, value, property: path.at(-1), depth: path.length };
  return { ...own, focusGroup: own, selectionCategory: "shape", selectionGroup };
}

/**
 * Turns the -1 of a failed search into undefined. Callers must compare with undefined, as 0 is the
 * first row.
 */
function rowIndex({ table }: RenderModel, rowId: string): number | undefined {
  const index = table.series.findIndex(({ id }) => id === rowId);
  return index < 0 ? undefined : index;
}

function cellContext(
  { part, seriesId, column }: Extract<GanttGraphicPart, { seriesId: string }>,
  model: RenderModel,
  gantt: GanttSpec,
): GraphicContext | undefined {
  const seriesIndex = rowIndex(model, seriesId);
  if (seriesIndex === undefined) return undefined;
  // Row "r1" and column 2 give the key "r1:2" and, for a bar, the group "gantt:bar:r1:2". Spans
  // and items are stored under this key, while texts are found by row and column position.
  const key = `${seriesId}:${column}`;
  const group = `gantt:${part}:${key}`;
  const at = { seriesIndex, categoryIndex: column };
  switch (part) {
    case "text": {
      const value = model.table.values[seriesIndex]?.[column] ?? "";
      return { ...target(["table", "values", seriesIndex, column], "GanttTextCell", value, group), ...at };
    }
    case "span": {
      const value = gantt.cellSpans?.[key] ?? 0;
      return { ...target(["spec", "gantt", "cellSpans", key], "GanttSpan", value, group), ...at };
    }
    case "bar":
    case "ms": {
      // Bars and milestones share one store, so only the type and the group differ for the same
      // key.
      const type = part === "bar" ? "GanttBar" : "GanttMilestone";
      const value = gantt.items?.[key] ?? {};
      return { ...target(["spec", "gantt", "items", key], type, value, group), ...at };
    }
  }
}

/**
 * The cast admits any string: a scale without settings still yields a target, with undefined as
 * its value.
 */
function scaleContext({ calendar }: GanttSpec, scale: string, group: string): GraphicContext {
  const value = calendar?.scales?.[scale as GanttScaleKind];
  return target(["spec", "gantt", "calendar", "scales", scale], "GanttScale", value, group);
}

/** A shade, bracket or footer milestone, by its id. */
function listContext(
  part: Extract<GanttGraphicPart, { entityId: string }>,
  entries: readonly { id: string }[] | undefined,
  listPath: ModelPath,
  type: ModelNodeType,
): GraphicContext | undefined {
  // A missing list and an unknown id both end as -1, and so without a target.
  const index = entries?.findIndex(({ id }) => id === part.entityId) ?? -1;
  if (!entries || index < 0) return undefined;
  // An edge has the same path as the entry it belongs to, but the suffix gives it a selection
  // group of its own.
  const argument = "edge" in part ? `${part.entityId}:${part.edge}` : part.entityId;
  return target([...listPath, index], type, entries[index], `gantt:${part.part}:${argument}`);
}
