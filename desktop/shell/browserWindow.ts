import type { Rect } from "../../src/base/rect";
import { BrowserEnded, type Devtools } from "./devtools";
import type { SaveDialogs } from "./saveDialogs";
import type { ShellWindow, WindowOptions } from "./shell";

/** Schemes that the browser loads itself; their addresses are judged when they are requested. */
const LOADED_SCHEMES = /^(https?|about|blob|data|javascript):/i;

const RECOVERY_PAUSE_MS = 10_000;
const MOST_REPAIRS = 3;

/** One application window, reached through its page's session. */
export class BrowserWindow implements ShellWindow {
  address: string;
  isOpen = true;
  /** The page's scripting context, while the page is one of the application's own. */
  #page: number | null = null;
  #recoveredAt = Number.NEGATIVE_INFINITY;
  #bridgeRepairs = 0;

  constructor(
    private readonly devtools: Devtools,
    readonly sessionId: string,
    /** Also the id of the page's main frame. */
    readonly targetId: string,
    private readonly appOrigin: string,
    private readonly options: WindowOptions,
    private readonly saveDialogs: SaveDialogs,
  ) {
    this.address = options.address;
  }

  /** Commands are executed in order, so the bridge exists before the page's first script. */
  start(firstScript?: string) {
    const commands: [string, object?][] = [["Page.enable"], ["Runtime.enable"], ["Inspector.enable"]];
    if (firstScript) commands.push(["Page.addScriptToEvaluateOnNewDocument", { source: firstScript }]);
    commands.push(...this.#bridgeCommands());
    commands.push(["Runtime.runIfWaitingForDebugger"]);
    // The window's own first navigation may be under way without the bridge, or not begin for a second.
    commands.push(["Page.navigate", { url: this.options.address }]);
    this.#carryOut(commands);
  }

  #bridgeCommands(): [string, object][] {
    const { bridge } = this.options;
    if (!bridge) return [];
    const source = this.#bridgeSource(bridge.script);
    return [
      ["Runtime.addBinding", { name: "plovintaCall" }],
      ["Page.addScriptToEvaluateOnNewDocument", { source }],
    ];
  }

  #carryOut(commands: readonly [string, object?][]) {
    for (const [method, params] of commands)
      this.#send(method, params).catch((error) => {
        if (this.isOpen && !(error instanceof BrowserEnded))
          console.error(`[shell] ${method}:`, error.message);
      });
  }

  resize() {
    const { width, height } = this.options;
    this.#send("Browser.getWindowForTarget")
      .then(({ windowId }) => this.#send("Browser.setWindowBounds", { windowId, bounds: { width, height } }))
      .catch((error) => console.error("[shell] a window keeps its size:", error.message));
  }

  // biome-ignore lint/suspicious/noExplicitAny: the browser's own protocol
  handle(method: string, params: any) {
    if (method === "Runtime.executionContextCreated") {
      const { id, origin, auxData } = params.context;
      if (auxData?.isDefault && auxData.frameId === this.targetId) {
        this.#page = origin === this.appOrigin ? id : null;
        if (this.#page !== null && this.options.bridge) void this.#ensureBridge(this.#page);
      }
    } else if (method === "Runtime.executionContextsCleared") this.#page = null;
    else if (method === "Runtime.bindingCalled") {
      const page = params.executionContextId;
      if (page !== this.#page) return;
      this.options.bridge?.onMessage(this, params.payload, (text) => {
        this.#receive(text, page).catch(() => {}); // the page that asked has gone
      });
    } else if (method === "Page.frameNavigated" && params.frame.id === this.targetId)
      this.address = params.frame.url;
    else if (method === "Inspector.targetCrashed") this.#recover();
    else if (method === "Page.windowOpen") this.options.onOutside(params.url);
    else if (method === "Page.frameRequestedNavigation") this.#handleRequestedNavigation(params);
  }

  /** Whether the window may open an address. Any other is passed to the window's owner. */
  allows(url: string): boolean {
    const isAllowed = this.options.mayNavigate(url);
    if (!isAllowed) this.options.onOutside(url);
    return isAllowed;
  }

  markClosed(hasFailed: boolean) {
    if (!this.isOpen) return;
    this.isOpen = false;
    this.#page = null;
    this.options.onClosed(hasFailed);
  }

  async show() {
    const { windowId, bounds } = await this.#send("Browser.getWindowForTarget");
    if (bounds.windowState === "minimized") await this.#setState(windowId, "normal");
    await this.#send("Page.bringToFront");
  }

  async hide() {
    const { windowId } = await this.#send("Browser.getWindowForTarget");
    await this.#setState(windowId, "minimized");
  }

  async setBounds({ x: left, y: top, width, height }: Rect) {
    const { windowId } = await this.#send("Browser.getWindowForTarget");
    await this.#send("Browser.setWindowBounds", { windowId, bounds: { left, top, width, height } });
  }

  async close() {
    if (this.isOpen) await this.devtools.send("Target.closeTarget", { targetId: this.targetId });
  }

  /** Closes the window as its user would: the page is notified first, and may take its time. */
  async leave() {
    if (this.isOpen) await this.#send("Page.close");
  }

  async reload() {
    await this.#send("Page.reload", { ignoreCache: true });
  }

  async send(text: string) {
    if (this.#page === null) throw new Error("The window shows no page of the application");
    await this.#receive(text, this.#page);
  }

  async evaluate(expression: string): Promise<unknown> {
    const { result, exceptionDetails } = await this.#send("Runtime.evaluate", {
      expression,
      awaitPromise: true,
      returnByValue: true,
      userGesture: true,
    });
    if (exceptionDetails)
      throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text ?? "The page failed");
    return result.value;
  }

  async printToPdf({ widthIn, heightIn }: { widthIn: number; heightIn: number }): Promise<Uint8Array> {
    const { data } = await this.#send("Page.printToPDF", {
      paperWidth: widthIn,
      paperHeight: heightIn,
      printBackground: true,
      marginTop: 0,
      marginBottom: 0,
      marginLeft: 0,
      marginRight: 0,
    });
    return Buffer.from(data, "base64");
  }

  async copyPng(png: Uint8Array): Promise<boolean> {
    // A page may write to the clipboard only while it has the focus, which the user may have taken away.
    await this.#send("Emulation.setFocusEmulationEnabled", { enabled: true });
    try {
      const bytes = `Uint8Array.from(atob("${Buffer.from(png).toString("base64")}"), (c) => c.charCodeAt(0))`;
      const item = `new ClipboardItem({ "image/png": new Blob([${bytes}], { type: "image/png" }) })`;
      return (
        (await this.evaluate(`navigator.clipboard.write([${item}]).then(() => true, () => false)`)) === true
      );
    } finally {
      await this.#send("Emulation.setFocusEmulationEnabled", { enabled: false });
    }
  }

  saveFile(defaultName: string, content: Uint8Array): Promise<string | null> {
    return this.saveDialogs.save(this, defaultName, content);
  }

  /** On a busy machine the browser may load a page before it has taken in the bridge, without which nothing is kept. */
  async #ensureBridge(page: number) {
    const check = { expression: "self.plovintaHasBridge === true", contextId: page };
    const answer = await this.#send("Runtime.evaluate", check).catch(() => null); // the page has gone
    if (!answer || answer.result.value || page !== this.#page || this.#bridgeRepairs === MOST_REPAIRS) return;
    this.#bridgeRepairs += 1;
    console.warn("[shell] a page came without its bridge and is loaded again");
    this.#carryOut([...this.#bridgeCommands(), ["Page.reload"]]);
  }

  /** The page's own process has ended. One that does so again and again is left to the user. */
  #recover() {
    this.#page = null;
    const isFirst = performance.now() - this.#recoveredAt > RECOVERY_PAUSE_MS;
    console.error(`[shell] a page ended unexpectedly${isFirst ? " and is loaded again" : ""}`);
    if (!isFirst) return;
    this.#recoveredAt = performance.now();
    this.reload().catch((error) => console.error("[shell] the page can't be loaded again:", error.message));
  }

  #handleRequestedNavigation({ url, disposition }: { url: string; disposition: string }) {
    // A click with Control or Command held requests a tab, and no other event has its address.
    if (disposition === "newTab" || disposition === "newWindow") this.options.onOutside(url);
    else if (!LOADED_SCHEMES.test(url)) this.allows(url);
  }

  #receive(text: string, page: number): Promise<unknown> {
    return this.#send("Runtime.evaluate", {
      expression: `plovintaReceive(${JSON.stringify(text)})`,
      contextId: page,
    });
  }

  /** The script also runs in frames and in foreign pages, which must not get the bridge. */
  #bridgeSource(script: string): string {
    const isOwnPage = `self === top && origin === ${JSON.stringify(this.appOrigin)}`;
    // It may have been added twice.
    return `if (!(${isOwnPage})) delete self.plovintaCall;
      else if (self.plovintaCall && !self.plovintaHasBridge) { self.plovintaHasBridge = true; ${script} }`;
  }

  #setState(windowId: number, windowState: "normal" | "minimized") {
    return this.#send("Browser.setWindowBounds", { windowId, bounds: { windowState } });
  }

  #send(method: string, params?: object) {
    return this.devtools.send(method, params, this.sessionId);
  }
}
