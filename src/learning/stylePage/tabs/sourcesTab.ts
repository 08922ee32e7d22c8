// The decks that a style is learned from, and its analysis: one started here (`tabRuns`), or one of the wizard's queue.
import { sumOf } from "../../../base/lists";
import { plainCopy } from "../../../base/plainCopy";
import { countNoun } from "../../../base/words";
import { onAgentConnectionChange } from "../../../composition/agents/agentRegistry";
import { judgeFallbackLabel } from "../../../composition/agents/selectJudge";
import { slideLibrary } from "../../../composition/library/slideLibrary";
import { PIPELINE_STAGES, type Style } from "../../../deck/style/styleSchema";
import { createButton } from "../../../ui/controls/button";
import { element } from "../../../ui/element";
import { studioIcon } from "../../../ui/icons/studioIcon";
import { isStageDone, isUnfinished } from "../../pipeline/pipelineState";
import type { OnboardingDeck } from "../../runs/droppedDecks";
import { learningAgent } from "../../runs/pageRuns";
import {
  isJobActive,
  isStyleRunPaused,
  onStyleRunsChange,
  setStyleRunPaused,
  styleRunJob,
} from "../../runs/styleRunQueue";
import { onTabRunsChange, pendingDecks, setPendingDecks, startTabRun, tabRun } from "../../runs/tabRuns";
import { createStageRows, estimateText } from "../../widgets/analysisProgress";
import { type PillTone, pill, plainButton, setPill } from "../../widgets/controls";
import { createDeckIntake, deckRow, withDecks } from "../../widgets/deckIntake";
import type { StyleTabContext, StyleTabId } from "../tabContext";
import { createRunLog } from "./runLog";
import { injectPipelineStyles } from "./sourcesStyles";
import { card, tabElement } from "./tabParts";

/**
 * What the two cards need from the page. They never write to `style` themselves, but hand a
 * changed style to `onChange`.
 */
interface SourcesOptions {
  /** The page's style. */
  style: Style;
  /** Must copy the fields into `style`, and store them. */
  onChange(changed: Style): void;
  /**
   * Called by the links below a finished analysis, to show the tab with its results.
   */
  openSection(section: StyleTabId): void;
}

/** The state that the tab shows. */
interface SourcesView {
  /** During a run, the style as the run has it. */
  shown: Style;
  /**
   * Decks that were added but are not yet among the style's sources, with those that failed to
   * read.
   */
  pending: readonly OnboardingDeck[];
  /**
   * True during a run of this tab and while the queue has an active job for this style.
   */
  isBusy: boolean;
}

export function mountSourcesTab(
  { style, save }: StyleTabContext,
  redrawHeader: () => void,
  openSection: (section: StyleTabId) => void,
): HTMLElement {
  const tab = tabElement("pvs-st-stack pvs-sp");
  // Copies the fields into the page's own object instead of replacing it, since the other tabs and
  // the closures here hold on to that object. Only the header is redrawn, as the cards update
  // themselves.
  function onChange(changed: Style) {
    Object.assign(style, changed);
    save();
    redrawHeader();
  }
  mountSourcesAnalysis(tab, { style, onChange, openSection });
  return tab;
}

/** Its subscriptions end at the first change after the container was removed from the page. */
function mountSourcesAnalysis(container: HTMLElement, options: SourcesOptions): void {
  injectPipelineStyles();
  const { style, onChange } = options;
  // One signal ends all three subscriptions below.
  const listening = new AbortController();
  const decks = createDecksCard(options, refreshSourcesTab);
  const analysis = createAnalysisCard(options, refreshSourcesTab);
  container.append(decks.el, analysis.el);
  // Remembers the last state of the queue's job, so that its end can be noticed.
  let wasQueued = false;

  function refreshSourcesTab() {
    const job = styleRunJob(style.id);
    const isQueued = isJobActive(job);
    // Runs once, at the change from active to not active: the page's style then takes over what
    // the job produced. A job that had ended before the tab was opened isn't copied.
    if (wasQueued && !isQueued && job?.style) onChange(plainCopy(job.style));
    wasQueued = isQueued;
    const run = tabRun(style.id);
    const view: SourcesView = {
      shown: run?.last ?? (isQueued ? job?.style : undefined) ?? style,
      pending: pendingDecks(style.id),
      isBusy: isQueued || run !== undefined,
    };
    decks.show(view);
    analysis.show(view);
  }

  // The check for removal happens here, when a change arrives, so leaving the tab needs no call to
  // clean up.
  const follow = () => (container.isConnected ? refreshSourcesTab() : listening.abort());
  onTabRunsChange(follow, listening.signal);
  onStyleRunsChange(follow, listening.signal);
  // `onAgentConnectionChange` takes no signal but returns a function that ends the subscription,
  // so that function is run on abort.
  listening.signal.addEventListener("abort", onAgentConnectionChange(follow));
  // Called directly and not through `follow`: the container isn't in the page yet, and `follow`
  // would take it for a removed one and end the subscriptions.
  refreshSourcesTab();
}

function createDecksCard({ style, onChange }: SourcesOptions, refresh: () => void) {
  const { zone, picker } = createDeckIntake(async (reading) => {
    // The pending decks are read only after this wait, so a deck dropped in the meantime doesn't
    // come back.
    const added = await reading;
    setPendingDecks(style.id, withDecks(pendingDecks(style.id), added));
  });
  const list = element("div", "pvs-ln-decks");
  // What the list shows now: `key` tells whether a redraw is needed, `names` which decks are new.
  let drawn = { key: "", names: new Set<string>() };

  // Removes the deck's slides from the library first, then the deck from the style. Both the
  // style's id and the deck's name must match, so a deck of the same name in another style keeps
  // its slides.
  async function removeSource(name: string) {
    const library = slideLibrary();
    const entries = (await library.list()).filter(
      ({ styleId, deckName }) => styleId === style.id && deckName === name,
    );
    await library.remove(entries.map(({ id }) => id));
    const sources = style.sources.filter((source) => source.name !== name);
    onChange({ ...style, sources, updatedAt: new Date().toISOString() });
    refresh();
  }

  function dropPending(name: string) {
    setPendingDecks(
      style.id,
      pendingDecks(style.id).filter((deck) => deck.name !== name),
    );
  }

  function renderDeckList(view: SourcesView) {
    const facts = deckRowFacts(view);
    // Changes arrive often during a run, and equal facts leave the rows alone. `isBusy` is part of
    // the key because the rows are built with it, even where no status text changes.
    const key = JSON.stringify([facts, view.isBusy]);
    if (key === drawn.key) return;
    const rows = facts.map(({ name, slides, status, tone, isSource }) => {
      const details = [element("span", "pvs-ln-note", countNoun(slides, "slide")), pill(status, tone)];
      const row = deckRow(
        name,
        details,
        () => (isSource ? void removeSource(name) : dropPending(name)),
        view.isBusy,
      );
      // Compared with the names of the last drawing, so a deck whose status changes isn't marked
      // as new again.
      row.classList.toggle("is-new", !drawn.names.has(name));
      return row;
    });
    list.replaceChildren(...rows);
    drawn = { key, names: new Set(facts.map(({ name }) => name)) };
  }

  return { el: card("Source decks", zone, picker, list), show: renderDeckList };
}

function deckRowFacts({ shown, pending, isBusy }: SourcesView) {
  const row = (name: string, slides: number, status: string, tone: PillTone, isSource: boolean) => ({
    name,
    slides,
    status,
    tone,
    isSource,
  });
  // Taken from the whole style and not for each deck: one unfinished stage makes every source read
  // "Mapped".
  const isAnalysed = PIPELINE_STAGES.every((stage) => isStageDone(shown.pipeline, stage));
  // A deck added again under the same name appears once, as pending. With sources A and B and a
  // pending B, the rows are source A and pending B.
  const sources = shown.sources.filter(({ name }) => !pending.some((deck) => deck.name === name));
  return [
    ...sources.map(({ name, slideCount }) =>
      isAnalysed
        ? row(name, slideCount, "Analysed", "ok", true)
        : row(name, slideCount, "Mapped", "primary", true),
    ),
    ...pending.map(({ name, slides, error }) =>
      row(name, slides, error ?? (isBusy ? "Waiting" : "Queued"), error ? "danger" : "neutral", false),
    ),
  ];
}

function createAnalysisCard({ style, onChange, openSection }: SourcesOptions, refresh: () => void) {
  const [estimate, judge, agentPill] = [pill(), pill(), pill()];
  // The run's own flag wins even when it is false; only without a run of this tab does the queue's
  // flag count. The click below makes the same choice.
  const isPaused = () => tabRun(style.id)?.paused ?? isStyleRunPaused();
  const pause = createButton({
    onClick() {
      const run = tabRun(style.id);
      if (run) run.paused = !run.paused;
      else setStyleRunPaused(!isStyleRunPaused());
      // Setting `run.paused` is a plain assignment that notifies nobody, so the label needs this
      // redraw.
      refresh();
    },
  });
  const start = createButton({
    variant: "primary",
    // The agent is looked up at the click, so one that connected after the tab was drawn is used.
    onClick: () => void startTabRun({ style, agent: learningAgent()?.agent, onChange }),
  });
  const stages = createStageRows();
  const log = createRunLog();
  const error = element("p", "pvs-ln-error");
  const links = element("div", "pvs-sp-links");

  function show({ shown, pending, isBusy }: SourcesView) {
    const { pipeline, sources } = shown;
    const usable = pending.filter((deck) => !deck.error);
    // The estimate covers the new decks if there are any, else all sources. With readable pending
    // decks of 10 and 14 slides it counts 24, whatever the sources hold.
    const slides =
      usable.length > 0 ? usable.map((deck) => deck.slides) : sources.map(({ slideCount }) => slideCount);
    const agent = learningAgent();
    const judgeLabel = judgeFallbackLabel();
    setPill(estimate, estimateText(sumOf(slides), Boolean(agent)), "neutral");
    setPill(judge, judgeLabel ? `Judgments: ${judgeLabel}` : "", "amber");
    setPill(agentPill, agent?.label ?? "Without agent", agent ? "primary" : "amber");

    // New readable decks make it a fresh "Analyse", even if the last run was left unfinished.
    const goesOn = !isBusy && usable.length === 0 && isUnfinished(pipeline);
    start.textContent = goesOn ? (pipeline?.status === "error" ? "Retry" : "Resume") : "Analyse";
    // Pending decks that failed to read don't count: with nothing else there, the button stays
    // disabled.
    start.disabled = isBusy || (usable.length === 0 && sources.length === 0);
    pause.hidden = !isBusy;
    const pauseLabel = isPaused() ? "Resume" : "Pause";
    // A button whose content is replaced between press and release gets no click.
    if (pause.textContent !== pauseLabel)
      pause.replaceChildren(studioIcon(isPaused() ? "play" : "pause", 14), pauseLabel);

    stages.show(pipeline);
    log.show(pipeline?.log ?? []);
    error.hidden = pipeline?.status !== "error";
    error.textContent = pipeline?.error ?? "";
    links.hidden = pipeline?.status !== "done";
    showLinks(shown);
  }

  function showLinks({ slideTemplates, deckTemplates, writing }: Style) {
    const sections: [StyleTabId, string][] = [
      ["slides", countNoun(slideTemplates.length, "slide template")],
      ["decks", countNoun(deckTemplates.length, "deck template")],
      ["writing", countNoun(writing.rules.filter(({ on }) => on).length, "writing rule")],
      ["theme", "Theme & elements"],
    ];
    // The joined texts serve as the key, so the buttons are replaced only when a count changes and
    // a click during a run isn't lost. This relies on the icons adding no text of their own.
    if (links.textContent === sections.map(([, text]) => text).join("")) return;
    links.replaceChildren(
      ...sections.map(([id, text]) =>
        plainButton("", () => openSection(id), text, studioIcon("chevronRight", 14)),
      ),
    );
  }

  const head = element(
    "div",
    "pvs-sp-head",
    element("h3", "", "Analysis"),
    estimate,
    judge,
    agentPill,
    pause,
    start,
  );
  return { el: card("", head, stages.el, log.el, error, links), show };
}
