// Connects the caption editor to a chart: titles, axis titles, names, and the texts of Gantt charts and agendas.

import type { Rect } from "../../base/rect";
import { type GraphicId, graphicId, parseGraphicId } from "../../chart/graphicId";
import { textLines } from "../../chart/labels/labelGeometry";
import { layoutCaptions } from "../../chart/layout/captionLayout";
import { DEFAULT_FONT_SIZE } from "../../chart/textDefaults";
import type { ChartSpec, TextStyle } from "../../kernel/model/chartModel";
import type { EditorCore, Stage } from "../core/editorCore";
import {
  CAPTION_EDITING_CLASS,
  type CaptionEditConfig,
  CaptionInlineEdit,
  type CaptionKeyHooks,
} from "./captionInlineEdit";
import { captionText, commitCaptionText } from "./captionTexts";
import {
  boxOfPart,
  createHider,
  drawnLook,
  drawnPlace,
  drawnTexts,
  placeInBox,
  settleDrawing,
} from "./drawnText";
import type { TextLook, TextPlace } from "./textPlace";

/** Callbacks by which other features extend the typing of their texts. */
export interface CaptionHooks extends CaptionKeyHooks {
  /** An edit has closed, in whatever way. Its text is committed after this. */
  onEnd?(): void;
  /** The box, in chart coordinates, for a text of which nothing is drawn. */
  undrawnBox?(id: GraphicId): Rect | undefined;
}

export function createCaptionEditor(core: EditorCore, hooks: CaptionHooks = {}): CaptionInlineEdit {
  const { selection, stage } = core;
  const hide = createHider(CAPTION_EDITING_CLASS);
  const hideTypedText = () =>
    hide(selection.typing?.kind === "caption" ? drawnTexts(stage, selection.typing.id) : []);
  const editor: CaptionInlineEdit = new CaptionInlineEdit({
    ...hooks,
    resolve(id) {
      if (!editor.isEditing()) settleDrawing(core);
      return resolveCaptionInlineConfig(core, id, hooks);
    },
    commit: (id, text) => commitCaptionText(core, id, text),
    keepOnEscape: (id) => parseGraphicId(id)?.kind === "agenda",
    onEditingChange(id) {
      selection.setTyping(id === null ? undefined : { id, kind: "caption", cancel: () => editor.cancel() });
      hideTypedText();
      if (id === null) hooks.onEnd?.();
    },
    returnFocus(id) {
      const part = parseGraphicId(id);
      // Numbers are typed from a menu, which takes the focus back itself.
      const isNumber = part?.kind === "agenda" && part.part === "number";
      if (!isNumber) stage.root.focus({ preventScroll: true });
    },
  });
  core.on("painted", () => {
    hideTypedText();
    editor.follow();
  });
  core.on("frame", () => editor.follow());
  core.signal.addEventListener("abort", () => editor.dispose());
  return editor;
}

/**
 * Opens the field of a text that an edit has just added, once it is drawn and its menu has given up the focus. The
 * field of a placeholder is empty; a text of the user's own is selected, so that leaving the field keeps it.
 */
export function beginCaptionTypedEdit(
  { signal }: EditorCore,
  editor: CaptionInlineEdit,
  id: GraphicId,
  { hasOwnText = false, onClosed = () => {} }: { hasOwnText?: boolean; onClosed?: () => void } = {},
) {
  requestAnimationFrame(() =>
    requestAnimationFrame(() => {
      if (signal.aborted) return;
      const isOpen = hasOwnText ? editor.beginSelectAll(id) : editor.beginTyped(id, "");
      if (isOpen) editor.onceClosed(onClosed);
      else onClosed();
    }),
  );
}

function resolveCaptionInlineConfig(
  { document, stage }: EditorCore,
  id: GraphicId,
  { undrawnBox }: CaptionHooks,
): CaptionEditConfig | undefined {
  const text = captionText(document.drawn, id)?.text;
  if (text === undefined) return undefined;
  const texts = drawnTexts(stage, id);
  const look = drawnLook(texts) ?? undrawnLook(stage.chart.getRenderModel()?.spec ?? document.drawn.spec, id);
  if (!look) return undefined;
  const place = drawnPlace(texts, look) ?? placeInBox(stage, undrawnBox?.(id) ?? boxOfOwner(stage, id), look);
  if (!place) return undefined;
  return {
    ...look,
    text,
    place,
    wrapWidth: wrapWidth(stage, id, text, place),
    background: badgeFill(stage, id),
  };
}

/** The look of a text that can be typed while it is empty. */
function undrawnLook({ labels, gantt }: ChartSpec, id: GraphicId): TextLook | undefined {
  const part = parseGraphicId(id);
  if (part?.kind !== "gantt" && part?.kind !== "agenda") return undefined;
  const look = (style: TextStyle | undefined, fallback: Partial<TextLook> & { color: string }): TextLook => ({
    ...fallback,
    fontSize: style?.fontSize ?? fallback.fontSize ?? DEFAULT_FONT_SIZE,
    color: style?.color ?? fallback.color,
    fontFamily: style?.fontFamily,
  });
  const names = labels?.categories?.style;
  const points = labels?.points?.style;
  switch (part.part) {
    case "row":
    case "text":
      return look(names, { color: "#334155" });
    case "bracket":
    case "shadeLabel": {
      const ranges = part.part === "bracket" ? gantt?.brackets : gantt?.shades;
      const range = ranges?.find((each) => each.id === part.entityId);
      return look({ ...points, ...range?.label?.style }, { color: "#64748b", align: "center" });
    }
    case "footerLabel": {
      const milestone = gantt?.footer?.milestones?.find((each) => each.id === part.entityId);
      const color = milestone?.line?.color ?? "#111827";
      return look({ ...points, ...milestone?.label?.style }, { color, align: "center" });
    }
    case "item":
      return look(names, { color: "#0f172a", fontSize: 18 });
    case "cell":
      return look(points, { color: "#0f172a", fontSize: 12 });
    case "number":
      return look(points, { color: "#0f172a", fontSize: 12, fontWeight: "bold", align: "center" });
    default:
      return undefined;
  }
}

/** The part's own box; for the label of a shade or of a footer milestone, the box of what it labels. */
function boxOfOwner(stage: Stage, id: GraphicId): Rect | undefined {
  const part = parseGraphicId(id);
  let owner = id;
  if (part?.kind === "gantt" && part.part === "shadeLabel") owner = graphicId.gantt("shade", part.entityId);
  if (part?.kind === "gantt" && part.part === "footerLabel") owner = graphicId.gantt("footer", part.entityId);
  return boxOfPart(stage, owner);
}

/** A text that the chart has wrapped keeps its lines; a title may take the width of the chart. */
function wrapWidth({ chart }: Stage, id: GraphicId, text: string, place: TextPlace): number | undefined {
  if (place.lineCount > textLines(text).length) return place.width + 1;
  const part = parseGraphicId(id);
  const { renderModel, captionRest } = chart.view;
  if (part?.kind !== "caption" || !renderModel || !captionRest) return undefined;
  return layoutCaptions(renderModel.spec, captionRest)[part.caption]?.frameWidth;
}

/** An agenda's number stays readable when it outgrows its badge. */
function badgeFill({ chart }: Stage, id: GraphicId): string | undefined {
  const part = parseGraphicId(id);
  if (part?.kind !== "agenda" || part.part !== "number") return undefined;
  const badge = chart.findGraphicElements(id).find((element) => !(element instanceof SVGTextElement));
  const fill = badge && getComputedStyle(badge).fill;
  return fill === "none" ? undefined : fill;
}
