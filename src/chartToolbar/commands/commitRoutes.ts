// The ways in which the Apply button passes the chart to its host, and its texts meanwhile.

/** Asks the user for a permission that a route needs. */
export interface CommitConnect {
  text: string;
  /** The button's text; "Allow" when absent. */
  action?: string;
  onAuthorize?(): void;
  onDismiss?(): void;
  emphasis?: boolean;
  tone?: "warn" | "good";
}

export type CommitRoute =
  | { kind: "paste"; apiLabel?: string; connect?: CommitConnect }
  | { kind: "api"; label: string; pasteLabel?: string; connect?: CommitConnect }
  | { kind: "blocked"; reason: string; onFix?(): void };

export interface CommitCallbacks {
  onApply?(): void;
  onApplyViaPaste?(): void;
  onApplyViaApi?(): void;
  onApplyAsImage?(): void;
  /** Discards the edits. */
  onCancel?(): void;
  onDeleteChart?(): void;
  /** Whether the chart exists in its host's document. */
  canDeleteChart?(): boolean;
  /** Copies the chart as an image. */
  onCopyFallback?(): void;
}

export interface ApplyState {
  label: string;
  title: string;
  disabled: boolean;
  /** Blocked without a repair. */
  blocked: boolean;
  fixable: boolean;
  success: boolean;
  failed: boolean;
  blockReason?: string;
  connect?: CommitConnect;
  /** Label of the alternative route in "More actions". */
  altLabel?: string;
}

/** `onChange` is called when the route or the failure changes, which isn't an edit of the chart. */
export function createCommitCommands(host: CommitCallbacks, onChange: () => void) {
  let route: CommitRoute = { kind: "paste" };
  let hasFailed = false;

  function alternative(): { run?: () => void; label?: string } {
    if (route.kind === "blocked") return { run: host.onApplyViaApi };
    if (route.kind === "paste") return { run: host.onApplyViaApi, label: route.apiLabel };
    if (route.pasteLabel) return { run: host.onApplyViaPaste, label: route.pasteLabel };
    if (host.onApplyAsImage) return { run: host.onApplyAsImage, label: "Save as image" };
    return { run: host.onApplyViaPaste, label: "Apply" };
  }

  function applyState(): ApplyState {
    if (route.kind === "blocked") {
      const fixable = route.onFix !== undefined;
      return {
        label: fixable ? "Fix it" : "Apply",
        title: route.reason,
        disabled: !host.onApply || !fixable,
        blocked: !fixable,
        fixable,
        success: false,
        failed: false,
        blockReason: route.reason,
      };
    }
    const label = route.kind === "api" ? route.label : "Apply";
    const other = alternative();
    return {
      label,
      title: label,
      disabled: !host.onApply,
      blocked: false,
      fixable: false,
      success: route.kind === "api",
      failed: hasFailed,
      connect: hasFailed ? undefined : route.connect,
      altLabel: other.run && other.label,
    };
  }

  const connect = () => (route.kind === "blocked" ? undefined : route.connect);
  const fixBlocked = () => (route.kind === "blocked" ? route.onFix?.() : undefined);

  return {
    applyState,
    apply: () => (route.kind === "blocked" ? fixBlocked() : host.onApply?.()),
    altRoute: () => alternative().run?.(),
    fixBlocked,
    authorize: () => connect()?.onAuthorize?.(),
    dismissConnect: () => connect()?.onDismiss?.(),
    cancel: () => host.onCancel?.(),
    canCancel: () => host.onCancel !== undefined,
    deleteChart: () => host.onDeleteChart?.(),
    canDeleteChart: () => host.onDeleteChart !== undefined && host.canDeleteChart?.() === true,
    copyImage: () => host.onCopyFallback?.(),
    canCopyImage: () => host.onCopyFallback !== undefined,
    setApplyFailed(failed: boolean) {
      hasFailed = failed;
      onChange();
    },
    setCommitRoute(next: CommitRoute) {
      route = next;
      onChange();
    },
  };
}
