// Writes content into a template's own boxes: texts, tracker tabs, charts and tables.

import { isRecord } from "../../base/fieldsOf";
import { plainCopy } from "../../base/plainCopy";
import { orderStackSeries, seriesOrderFromNotes } from "../../chartInput/carriedLooks";
import { chartArgsToModel } from "../../chartInput/chartArgsToModel";
import { parseCreateChartInput } from "../../chartInput/chartInput";
import { fitTexts } from "../../deck/components/fitTexts";
import { frameOf, inReadingOrder } from "../../deck/components/geometry";
import { fitElementText } from "../../deck/components/textFit";
import type {
  ChartElement,
  ShapeElement,
  SlideElement,
  TableElement,
  TextElement,
} from "../../deck/model/schemas";
import { elementPlainText, elementsOfKind } from "../../deck/model/slideReads";
import { chartRulesFromStyle } from "../../deck/style/chartRules";
import type { Style } from "../../deck/style/styleSchema";
import { grownBox } from "./labelRoom";
import { cellLooksFor, companyTable } from "./tableLook";
import {
  bulletLists,
  chartInputs,
  freeTexts,
  type TemplateContent,
  tableRows,
  textsOf,
} from "./templateContent";
import { dataSlotOf, isContentElement, isFreeText } from "./templateParts";

export interface FillResult {
  elements: SlideElement[];
  /** The ids of the boxes that got no content and show the template's sample. */
  unfilled: string[];
  /** The ids of the boxes whose text doesn't fit even at 70 % of its size. */
  overflow: string[];
  /** On what the charts can't show. */
  notes: string[];
}

/** A tracker tab's text may exceed it by this factor before it is made smaller. */
const TRACKER_ROOM = 3;

export function fillBoxes(
  elements: readonly SlideElement[],
  content: TemplateContent,
  style: Style,
  isWireframe: boolean,
): FillResult {
  const boxes = inReadingOrder(elements.filter(isContentElement));
  const filler = new BoxFiller(boxes, content, style, isWireframe);
  const filled = new Map(boxes.map((box) => [box, filler.fill(box)]));
  const { unfilled, overflow, notes } = filler;
  const placed = elements.flatMap((element) => filled.get(element) ?? element);
  const written = fitTexts(
    placed.filter((element) => filler.written.has(element)).map((element) => grownBox(element, placed)),
  );
  const fitted = new Map(written.elements.map((element) => [element.id, element]));
  return {
    elements: placed.map((element) => fitted.get(element.id) ?? element),
    unfilled,
    overflow: [...overflow, ...written.overflow],
    notes,
  };
}

/** Hands the content out to the boxes in the order in which they are filled. */
class BoxFiller {
  readonly unfilled: string[] = [];
  readonly overflow: string[] = [];
  readonly notes: string[] = [];
  /** The texts and tables that are still to be fitted to their boxes. */
  readonly written = new Set<SlideElement>();
  private readonly trackers: ShapeElement[];
  private readonly trackerTexts: string[];
  private readonly bullets: string[][];
  private readonly texts: (string | undefined)[];
  private readonly charts: unknown[];

  constructor(
    boxes: readonly SlideElement[],
    private readonly content: TemplateContent,
    private readonly style: Style,
    private readonly isWireframe: boolean,
  ) {
    this.trackers = elementsOfKind(boxes, "shape")
      .filter(isTrackerShape)
      .sort((a, b) => a.x - b.x);
    const [[tracker], [topic]] = [textsOf(content.tracker), textsOf(content.topic)];
    this.trackerTexts = [tracker, topic || tracker].filter(Boolean);
    this.bullets = bulletLists(
      content,
      elementsOfKind(boxes, "text").filter(({ role }) => role === "bullets").length,
    );
    this.texts = freeTexts(content);
    this.charts = chartInputs(content);
  }

  /** Returns the elements that replace the box; none for a surplus tracker tab. */
  fill(box: SlideElement): SlideElement[] {
    const trackerIndex = box.kind === "shape" ? this.trackers.indexOf(box) : -1;
    if (this.trackerTexts.length > 0 && trackerIndex >= this.trackerTexts.length) return [];
    const filled = trackerIndex >= 0 ? this.tab(box, this.trackerTexts[trackerIndex]) : this.filled(box);
    if (!filled) this.unfilled.push(box.id);
    else if (trackerIndex < 0 && filled !== box) this.written.add(filled);
    return [filled ?? box];
  }

  /** Undefined for a box that waits for content and gets none. */
  private filled(box: SlideElement): SlideElement | undefined {
    if (box.kind === "text") {
      if (box.role === "footer") return box;
      const text = this.nextText(box);
      return text === undefined ? undefined : { ...box, text };
    }
    const slot = dataSlotOf(box);
    if (slot === "chart") return this.chart(box, this.charts.shift());
    return slot === "table" ? this.table(box) : box;
  }

  private nextText(box: TextElement): string | undefined {
    if (box.role === "bullets") return this.bullets.shift()?.join("\n") || undefined;
    if (isFreeText(box)) return this.texts.shift();
    const value: unknown = Reflect.get(this.content, box.role);
    return typeof value === "string" ? value : undefined;
  }

  private tab(box: SlideElement, text: string | undefined): SlideElement | undefined {
    if (text === undefined) return undefined;
    const { el, overflow } = fitElementText({ ...box, text, h: box.h * TRACKER_ROOM });
    if (overflow) this.overflow.push(box.id);
    return { ...el, h: box.h };
  }

  private chart(box: SlideElement, args: unknown): ChartElement | undefined {
    if (!isRecord(args)) return undefined;
    try {
      // The slide has a title and a source line of its own.
      const { title: _title, footnote: _footnote, ...input } = parseCreateChartInput(args);
      const order = box.kind === "placeholder" ? seriesOrderFromNotes(box.notes) : undefined;
      const ordered = orderStackSeries(input, order);
      const { table, spec, notes } = chartArgsToModel(ordered, chartRulesFromStyle(this.style), frameOf(box));
      this.notes.push(...notes);
      const { chart_type: _type, table: _table, ...chartInput } = plainCopy(args);
      return {
        kind: "chart",
        ...placeOf(box),
        table,
        spec: { ...spec, size: { widthPx: box.w, heightPx: box.h } },
        chartInput,
      };
    } catch (error) {
      // A planned chart may not be drawable yet.
      if (this.isWireframe) return undefined;
      throw error;
    }
  }

  private table(box: SlideElement): TableElement | undefined {
    const rows = tableRows(this.content);
    if (rows.length === 0) return undefined;
    const { fontSize, headerColor, ruleColor } = this.style.elements.table;
    const sample = box.kind === "table" ? box : companyTable(this.style);
    const { header, style } = sample ?? { header: true, style: { fontSize, headerColor, ruleColor } };
    const cells = sample && cellLooksFor(rows, sample);
    return { kind: "table", ...placeOf(box), rows, header, style, ...(cells && { cells }) };
  }
}

function isTrackerShape(shape: ShapeElement): boolean {
  const text = elementPlainText(shape).trim();
  const isTab =
    shape.y < 40 && text.length <= 30 && (shape.shape === "chevron" || shape.shape === "arrowRight");
  return text !== "" && (shape.name === "tracker" || isTab);
}

function placeOf(box: SlideElement) {
  return { id: box.id, ...(box.name !== undefined && { name: box.name }), ...frameOf(box) };
}
