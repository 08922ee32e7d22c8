/*
 * Shows the dialog for saving a chart as a template and resolves to the user's answer, or to
 * nothing. `showDialog` builds the fields and keeps the chosen visibility, which also decides
 * whether the comparison of raw and scrubbed data is shown. That section owns the two switches; it
 * scrubs the model anew for its preview at each change, and its options become part of the answer.
 * Cancelling, closing and an aborted signal all end without an answer.
 */
import type { ChartModel } from "../../kernel/model/chartModel";
import { isScatterLike } from "../../kernel/values/pointTable";
import { createButton } from "../../ui/controls/button";
import { element, withAttributes } from "../../ui/element";
import { openDialog } from "../../ui/popups/dialog";
import { injectSaveDialogStyles } from "../../ui/popups/saveDialogStyles";
import { type ScrubOptions, scrubForSharing } from "./sharingScrub";

export type TemplateVisibility = "private" | "team" | "public";

export interface SaveTemplateAnswer extends ScrubOptions {
  name: string;
  category: string;
  visibility: TemplateVisibility;
}

export interface SaveTemplateDialogOptions {
  model: ChartModel;
  /** Empty for no picture. */
  previewDataUrl: string;
  returnFocus?: HTMLElement;
  /** Aborting it cancels the dialog. */
  signal: AbortSignal;
}

/**
 * The select starts with the first, so an untouched one answers "Finance".
 */
const CATEGORIES = ["Finance", "Comparison", "Trend", "Part-to-whole", "Flow", "Other"];
const MAX_PREVIEW_ROWS = 5;

const VISIBILITIES = [
  {
    value: "private",
    label: "Private",
    note: "Only you — appears in the Mine tab in every deck.",
    saveText: "Save to library",
  },
  {
    value: "team",
    label: "Team",
    note: "Everyone on your team can insert it — real data is scrubbed on share.",
    saveText: "Share to team",
  },
  {
    value: "public",
    label: "Public",
    note: "Submitted to the gallery — listed once reviewed. Real data is scrubbed before it leaves you.",
    saveText: "Submit for review",
  },
] as const;

/** Resolves to nothing when the dialog is cancelled. */
export const openSaveTemplateDialog = (options: SaveTemplateDialogOptions) =>
  new Promise<SaveTemplateAnswer | undefined>((resolve) => showDialog(options, resolve));

function showDialog(
  { model, previewDataUrl, returnFocus, signal }: SaveTemplateDialogOptions,
  onAnswer: (answer?: SaveTemplateAnswer) => void,
) {
  injectSaveDialogStyles();
  const name = withRole("name", element("input", "pv-save-input"));
  name.placeholder = "e.g. Revenue bridge";
  const category = withRole(
    "category",
    element("select", "pv-save-input", ...CATEGORIES.map((text) => new Option(text))),
  );
  const note = withRole("note", element("p", "pv-save-note"));
  const scrub = createScrubSection(model);
  // `close` is wrapped in a function, as the click event would otherwise be taken for the answer.
  const cancel = withRole(
    "cancel",
    createButton({ label: "Cancel", variant: "secondary", onClick: () => close() }),
  );
  const save = withRole("save", createButton({ variant: "primary", onClick: submit }));
  const choices = VISIBILITIES.map((choice) => {
    const button = withAttributes(element("button", "", choice.label), {
      type: "button",
      "data-v": choice.value,
    });
    button.addEventListener("click", () => choose(choice));
    return button;
  });
  // Has no value until `choose` runs below, which happens before the dialog opens and anything can
  // be submitted.
  let visibility: TemplateVisibility;

  // Brings the buttons, the note, the save button and the comparison in line with one choice.
  function choose(choice: (typeof VISIBILITIES)[number]) {
    visibility = choice.value;
    // `toggle` returns whether the class is now on, so the pressed state can't differ from the
    // look.
    for (const button of choices)
      button.ariaPressed = String(button.classList.toggle("is-on", button.dataset.v === visibility));
    note.textContent = choice.note;
    save.textContent = choice.saveText;
    scrub.setShown(visibility !== "private");
  }

  // A name of spaces counts as none: the dialog stays open and the field gets the focus. The
  // switches are read for a private template as well, though the caller then makes no shared
  // model.
  function submit() {
    const typed = name.value.trim();
    if (typed) close({ name: typed, category: category.value, visibility, ...scrub.options() });
    else name.focus();
  }

  function close(answer?: SaveTemplateAnswer) {
    dialog.close();
    onAnswer(answer);
  }

  name.addEventListener("keydown", (event) => {
    // An Enter that confirms a word in an input method belongs to the text and must not submit.
    if (event.key !== "Enter" || event.isComposing) return;
    // Otherwise the key would also press the button that gets the focus back.
    event.preventDefault();
    submit();
  });
  // Starts as private, so sharing takes a deliberate click. It has to come after the buttons and
  // the section, which it changes.
  choose(VISIBILITIES[0]);
  const picture = withAttributes(element("img"), { src: previewDataUrl, alt: "Chart preview" });
  const visibilities = withAttributes(element("div", "pv-save-viss", ...choices), {
    role: "group",
    "aria-label": "Who can use it",
  });
  const dialog = openDialog({
    title: "Save as template",
    content: [
      ...(previewDataUrl ? [element("div", "pv-save-preview", picture)] : []),
      element("label", "pv-save-field", element("span", "", "Name"), name),
      element("label", "pv-save-field", element("span", "", "Category"), category),
      element(
        "div",
        "pv-save-field",
        element("span", "", "Who can use it"),
        withRole("viss", visibilities),
        note,
      ),
      scrub.section,
    ],
    actions: [cancel, save],
    initialFocus: name,
    returnFocus,
    // A dialog closed without an answer must still settle the promise, or the caller would wait
    // forever. A promise settles once, so further calls change nothing.
    onClose: () => onAnswer(),
  });
  // An abort from before this line would not be heard, which is why the caller checks
  // `signal.aborted` first. The listener is bound to the dialog's own signal, so that it doesn't
  // outlast the dialog on the longer-lived one.
  signal.addEventListener("abort", () => close(), { signal: dialog.signal });
}

/** The user's data beside what others will see, and the two switches that decide it. */
function createScrubSection(model: ChartModel) {
  // A plan's switch for numbers starts unchecked and is hidden below, so `options` then reports no
  // rescaling.
  const hasFigures = model.spec.type !== "gantt";
  const rescale = createSwitch(
    "rescale",
    "Rescale numbers",
    "Index so the max is 100, keep the shape",
    hasFigures,
  );
  const relabel = createSwitch("relabel", "Replace labels", "“Project Titan” → “Category A”", true);
  const options = (): ScrubOptions => ({ rescale: rescale.input.checked, relabel: relabel.input.checked });
  const raw = withRole("rawTbl", element("table", "pv-save-tbl", ...previewTableRows(model)));
  const safe = withRole("safeTbl", element("table", "pv-save-tbl"));
  // Uses the same function and options as the caller does for the shared model, so the preview
  // shows what is handed over.
  const refresh = () => safe.replaceChildren(...previewTableRows(scrubForSharing(model, options())));
  const column = (title: string, kind: string, table: HTMLElement) =>
    element("div", "", element("div", `pv-save-cmp-title pv-save-cmp-title--${kind}`, title), table);
  const section = element(
    "div",
    "pv-save-scrub",
    element(
      "div",
      "pv-save-scrub-head",
      element("b", "", "What others see"),
      "The shape stays; numbers and names don't.",
    ),
    element("div", "pv-save-cmp", column("Your data", "raw", raw), column("Shared version", "safe", safe)),
    withRole("rescaleRow", rescale.row),
    relabel.row,
  );
  rescale.row.hidden = !hasFigures;
  // The change events of both checkboxes bubble up to the section, so one listener will do.
  section.addEventListener("change", refresh);
  return {
    section: withRole("scrub", section),
    options,
    setShown(isShown: boolean) {
      // The safe table is empty until it is first shown; a user who stays with private causes no
      // scrubbing.
      section.hidden = !isShown;
      if (isShown) refresh();
    },
  };
}

/**
 * The label encloses its input, so a click on the text switches it too.
 */
function createSwitch(role: string, title: string, detail: string, checked: boolean) {
  const input = Object.assign(withRole(role, element("input")), { type: "checkbox", checked });
  return {
    input,
    row: element("label", "pv-save-toggle", element("span", "", element("b", "", title), detail), input),
  };
}

const previewTableRows = (model: ChartModel) =>
  templatePreviewRows(model).map(({ label, value }) =>
    element("tr", "", element("td", "", label || "\u00a0"), element("td", "", value)),
  );

/** The first values of the first series. */
function templatePreviewRows({ table, spec }: ChartModel): { label: string; value: string }[] {
  // A table without rows still gives its labels, with empty values.
  const values = table.values[0] ?? [];
  // Points have no categories to be listed by: each takes its own label, or its place, such as
  // "#2" for a second point without one.
  const labels = isScatterLike(spec.type)
    ? values.map((_, index) => table.series[0]?.pointLabels?.[index] || `#${index + 1}`)
    : table.categories;
  // The labels set the number of rows. Seven categories give five rows, and a category beyond the
  // last value gets an empty text.
  return labels
    .slice(0, MAX_PREVIEW_ROWS)
    .map((label, index) => ({ label, value: String(values[index] ?? "") }));
}

const withRole = <Part extends Element>(role: string, part: Part) =>
  withAttributes(part, { "data-role": role });
