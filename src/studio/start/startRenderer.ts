// The Studio page: signs in, brings the decks up to date and opens the last one.

import { recoverUnsavedEdits } from "../../deck/storage/unsavedEdits";
import { installChromeStub } from "../../playground/chromeStub";
import { HostMessageBridge } from "../../playground/hostBridge";
import { renderSlide } from "../../slides/render/slideRenderer";
import { desktopBridge } from "../../ui/desktopBridge";
import { injectTokens } from "../../ui/tokens";
import { firstDeck, startDeckLifecycle } from "../shell/deckLifecycle";
import { StudioController } from "../studioController";
import { startDeckSync } from "./deckSync";
import { desktopSignIn } from "./desktopSignIn";
import { startTeamEndpointPush } from "./teamEndpoint";

export async function startRenderer(): Promise<void> {
  const bridge = desktopBridge();
  HostMessageBridge();
  await desktopSignIn();
  startTeamEndpointPush();
  bridge?.editorReady();
  if (bridge) await startDeckSync();
  else await recoverUnsavedEdits();
  showDeck(document.getElementById("app") ?? document.body);
}

/** Usage events of the page go to the desktop process, which counts them. */
export function forwardTrackMessages(): void {
  const bridge = desktopBridge();
  if (!bridge?.track) return;
  globalThis.chrome?.runtime.onMessage.addListener(({ type, name, params }) => {
    if (type !== "QD_TRACK" || typeof name !== "string") return;
    bridge.track?.(name, typeof params === "object" && params !== null ? { ...params } : {});
  });
}

/** The first slide, kept current. */
function showDeck(root: HTMLElement): void {
  const first = firstDeck();
  const controller = new StudioController(root, first.store, first.maxPhase);
  const { saveMark } = startDeckLifecycle(controller, first, {
    startTextEdit: () => undefined,
    openProfile: () => undefined,
  });
  const paint = () => {
    const slide = controller.slide();
    const page = { n: 1, total: controller.slides().length };
    root.replaceChildren(saveMark);
    if (slide) root.append(renderSlide(slide, controller.deck.theme, { mode: "static", page }));
  };
  controller.on("deck", paint);
  paint();
}

installChromeStub();
injectTokens();
forwardTrackMessages();
if (document.readyState === "loading")
  document.addEventListener("DOMContentLoaded", () => void startRenderer(), { once: true });
else void startRenderer();
