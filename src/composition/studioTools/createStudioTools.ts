// The tools with which the agent works on the open deck. Each is a function of a `ToolCall` that returns its answer or
// throws a sentence for the agent, and changes the deck in one step. Their manuals are in `agent/tools/studioTools`.

import { type ActionResult, bareToolName, type ToolExecutor } from "../../agent/tools/toolTypes";
import { errorMessage } from "../../base/errorMessage";
import { fieldsOf } from "../../base/fieldsOf";
import { addChart, updateChart } from "./chartTools";
import { addComponent, listComponents } from "./componentTools";
import { applyDeckOps, getDeck, getSlide, renderSlide, startDeckFlow } from "./deckTools";
import { applyArchetype, applySlideTemplate, listArchetypes, listSlideTemplates } from "./layoutTools";
import { setOutline } from "./outlineTool";
import { getPipelineImage, getReference, searchIcons, searchReferences } from "./referenceTools";
import { readStickers, resolveSticker } from "./stickerTools";
import { errorResult } from "./toolAnswers";
import {
  type RenderQueue,
  type StudioTool,
  type StudioToolOptions,
  ToolCall,
  type ToolHost,
} from "./toolCall";

/**
 * The keys are the bare names that agents call. A tool described in the manuals but absent here is
 * answered as unknown.
 */
const TOOLS: Readonly<Record<string, StudioTool>> = {
  get_deck: getDeck,
  get_slide: getSlide,
  start_deck_flow: startDeckFlow,
  apply_ops: applyDeckOps,
  render_slide: renderSlide,
  read_stickers: readStickers,
  resolve_sticker: resolveSticker,
  add_chart: addChart,
  update_chart: updateChart,
  set_outline: setOutline,
  list_archetypes: listArchetypes,
  list_slide_templates: listSlideTemplates,
  apply_slide_template: applySlideTemplate,
  apply_archetype: applyArchetype,
  list_components: listComponents,
  add_component: addComponent,
  search_icons: searchIcons,
  search_library: searchReferences,
  get_reference: getReference,
  get_pipeline_image: getPipelineImage,
};

/**
 * Makes the executor that looks a tool up, runs it on a fresh `ToolCall` and turns whatever it
 * throws into an error result, so a refusal resolves instead of rejecting.
 */
export function createStudioTools(host: ToolHost, options: StudioToolOptions = {}): ToolExecutor {
  // One queue for the executor, not one per call, or renders asked for at the same time would
  // overlap.
  const queueRender = createRenderQueue();
  return async (fullName, args) => {
    const name = bareToolName(fullName);
    // Only own keys count: "toString" would otherwise be found on the prototype and run as a tool.
    if (!Object.hasOwn(TOOLS, name)) return errorResult(`unknown tool "${fullName}"`);
    try {
      const call = new ToolCall(fieldsOf(args), host, options, queueRender);
      // The await has to be inside the `try`, or a rejected tool would pass the `catch`. It also
      // has `changes` read only after the tool has finished.
      return withChanges(await TOOLS[name](call), call.changes);
    } catch (error) {
      return errorResult(errorMessage(error));
    }
  };
}

/** Agents tell their user what they have done: here they learn what that is. */
function withChanges(result: ActionResult, changes: readonly string[] | undefined): ActionResult {
  // Undefined changes leave the answer as it is, whereas an empty list is reported as nothing
  // changed.
  if (!result.ok || !changes) return result;
  const text =
    changes.length > 0
      ? `Changed:\n${changes.join("\n")}`
      : "Nothing has changed that the user could see: the wish is met already, or has no effect.";
  return { ok: true, content: [...result.content, { type: "text", text }] };
}

function createRenderQueue(): RenderQueue {
  let settled: Promise<unknown> = Promise.resolve();
  return (render) => {
    const picture = settled.then(render);
    // `allSettled` doesn't reject, so the next render waits for this one but starts even if it
    // fails. The caller gets `picture` itself, and with it the failure.
    settled = Promise.allSettled([picture]);
    return picture;
  };
}
