/*
 * Wraps the controller in the object through which other code drives the Studio. Most members pass
 * straight on to the controller, so the object holds no state of its own. The setters put
 * late-arriving parts, such as the exporter and the relay mount, on the controller, where a second
 * call replaces the first.
 */
import { findSlide, slideNumber } from "../../deck/model/slideReads";
import { slideToPng } from "../../slides/imageExport";
import { exportDeckWithToasts } from "../exports/exportReports";
import type { StudioController } from "../studioController";
import type { StudioApi } from "./studioApi";

const SLIDE_PIXEL_RATIO = 2;

export function createStudioApi(
  controller: StudioController,
  chatSlot: HTMLElement,
  openChartEditor: StudioApi["openChartEditor"],
  dispose: () => void,
): StudioApi {
  return {
    // A getter, so that callers get the present store even after the controller has changed to
    // another; a plain property would keep the first.
    get store() {
      return controller.store;
    },
    chatSlot,
    // An empty id in the state means that no slide is current, which callers see as null.
    currentSlideId: () => controller.state.slideId || null,
    // A fresh array, so that changing it leaves the state's selection as it was.
    selectedElementIds: () => [...controller.state.selection],
    setCurrentSlide(id) {
      // An id that isn't in the deck is ignored, unlike in renderSlidePng, whose promise rejects.
      if (controller.slides().some((slide) => slide.id === id)) controller.go(id);
    },
    async renderSlidePng(id) {
      // Taken once, so that the slide, its number and the theme come from the same deck.
      const { deck } = controller;
      const slide = findSlide(deck, id);
      if (!slide) throw new Error(`no slide "${id}"`);
      const page = slideNumber(deck, slide);
      return slideToPng(slide, deck.theme, { pixelRatio: SLIDE_PIXEL_RATIO, page });
    },
    setSlideBusy: (id, on, label) => controller.setBusy(id, on, label),
    setSlideIssue: (id, issue) => controller.setIssue(id, issue),
    setFlowRun: (run) => controller.setState({ run }),
    openDeckFlow: (brief) => controller.openDeckFlow({ brief }),
    openChartEditor,
    isEditing: () => controller.editors.areOpen,
    // The callback is empty because only the ending of the edit is wanted.
    endEditing: () => controller.afterEditing(() => undefined),
    noteVersion: (label) => controller.noteVersion(label),
    onAskAi: (listener) => controller.chatDraftListeners.add(listener),
    onFlowStop: (listener) => controller.flowStopListeners.add(listener),
    toast: (message, action) => controller.toast(message, action),
    onFlowAction: (listener) => controller.flowListeners.add(listener),
    openRelaySetup: () => controller.openRelaySetup(),
    setSlidesExporter(exporter) {
      controller.slidesExporter = exporter;
    },
    exportDeck: (target) => exportDeckWithToasts(controller, target),
    onStoreChange: (listener) => controller.on("store", listener),
    setRelaySetupMount(mount) {
      controller.relayMount = mount;
    },
    setProfileBuilder(build) {
      controller.profileBuilder = build;
    },
    dispose,
  };
}
