// A character that is typed on a bar, a milestone, a shade or a date marker begins its label.

import { type GanttGraphicPart, graphicId } from "../../chart/graphicId";
import { type ChartModel, type LabelItemKey, pointKey } from "../../kernel/model/chartModel";
import { labelItem, patchLabelItem } from "../../kernel/model/labelItems";
import { labelWithText } from "../../models/gantt/ganttLabels";
import type { EditorCore, Step } from "../core/editorCore";
import type { CaptionInlineEdit } from "../text/captionInlineEdit";
import { isDigitKey, type LabelInlineEdit } from "../text/labelInlineEdit";
import { onlySelectedGanttPart } from "./editGantt";

export interface GanttLabelTyping {
  /** Returns false when the selection is nothing that has a label. */
  begin(character: string): boolean;
}

interface TextEditors {
  captions: CaptionInlineEdit;
  labels: LabelInlineEdit;
}

interface TypedLabel {
  /** Switches the label on, empty, unless it is on. */
  show(draft: ChartModel): void;
  open(character: string): boolean;
}

/** Switching a label on and typing it are one undo step; typing that is cancelled leaves none. */
export function createGanttLabelTyping(core: EditorCore, editors: TextEditors): GanttLabelTyping {
  const { document, selection } = core;
  let started: { step: Step; untyped: ChartModel } | undefined;

  function finish() {
    if (!started || selection.typing) return;
    const { step, untyped } = started;
    started = undefined;
    if (document.sheet === untyped) step.cancel();
    else step.commit();
  }
  // An editor writes its text only after the event for the end of the typing.
  core.on("typing", () => started && queueMicrotask(finish));

  return {
    begin(character) {
      const part = onlySelectedGanttPart(selection);
      const label = part && labelOf(part, editors, character);
      if (!label) return false;
      finish();
      const step = document.beginStep();
      document.edit(label.show, { atOnce: true });
      started = { step, untyped: document.sheet };
      if (!label.open(character)) finish();
      return true;
    },
  };
}

function labelOf(
  part: GanttGraphicPart,
  { captions, labels }: TextEditors,
  character: string,
): TypedLabel | undefined {
  switch (part.part) {
    case "bar":
    case "ms": {
      const key: LabelItemKey = `points:${pointKey(part.seriesId, part.column)}`;
      return {
        show({ spec }) {
          // Milestones show their date. A digit may begin a new one, which is typed over it.
          const replacesDate = part.part === "ms" && isDigitKey(character);
          if (labelItem(spec, key)?.visible ?? replacesDate) return;
          patchLabelItem(spec, key, labelWithText(part.part === "bar" ? { position: "right" } : {}, ""));
        },
        open: (character) => labels.beginTyped(graphicId.labelItem(key), character),
      };
    }
    case "shade":
    case "footer":
    case "footerLine": {
      const isShade = part.part === "shade";
      const id = graphicId.gantt(isShade ? "shadeLabel" : "footerLabel", part.entityId);
      return {
        show({ spec: { gantt } }) {
          const owners = isShade ? gantt?.shades : gantt?.footer?.milestones;
          const owner = owners?.find((each) => each.id === part.entityId);
          if (owner && !owner.label?.visible) owner.label = labelWithText(owner.label, "");
        },
        open: (character) => captions.beginTyped(id, character),
      };
    }
    default:
      return undefined;
  }
}
