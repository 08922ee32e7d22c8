// The bar for text boxes.
import { hasBullets } from "../../deck/model/bullets";
import type { TextBoxStyle, TextElement, TextRole } from "../../deck/model/schemas";
import { parseRichText, type RichTextRun, serializeRichText } from "../../deck/richText";
import { patchSelection } from "../elements/elementCommands";
import { effectiveFontSize } from "../elements/elementFactories";
import type { StudioController } from "../studioController";
import type { BarItem } from "./barControls";
import { buildSwatchGrid } from "./swatchPanel";

const [SMALLEST, LARGEST] = [6, 120];
const BOLD = 600;

/** Each command changes all selected texts; the bar shows the state of `first`. */
export function textItems(controller: StudioController, first: TextElement): BarItem[] {
  const { theme } = controller.deck;
  const sizeOf = (element: TextElement) => effectiveFontSize(element, theme);
  const align = first.style.align ?? "left";

  const resize = (direction: -1 | 1) => {
    const resized = (size: number) =>
      Math.min(LARGEST, Math.max(SMALLEST, size + direction * fontSizeStep(size)));
    restyleTexts(controller, (element) => {
      const levels = element.style.levels?.map((level) =>
        level.fontSize ? { ...level, fontSize: resized(level.fontSize) } : level,
      );
      return {
        style: { fontSize: resized(sizeOf(element)), ...(levels && { levels }) },
        run: (run) => (run.size ? { ...run, size: resized(run.size) } : run),
      };
    });
  };
  const alignment = (value: "left" | "center" | "right", label: string): BarItem => ({
    icon: ({ left: "textAlignLeft", center: "textAlignCenter", right: "textAlignRight" } as const)[value],
    label,
    isActive: align === value,
    run: () => restyleTexts(controller, () => ({ style: { align: value } })),
  });

  return [
    { icon: "minus", label: "Smaller", run: () => resize(-1) },
    { value: Math.round(sizeOf(first)), label: "Text size" },
    { icon: "plus", label: "Larger", run: () => resize(1) },
    "separator",
    {
      icon: "bold",
      label: "Bold",
      isActive: isBold(first),
      run: () =>
        restyleTexts(controller, () => ({
          style: { fontWeight: isBold(first) ? 400 : 700 },
          run: ({ bold, ...run }) => run,
        })),
    },
    alignment("left", "Align left"),
    alignment("center", "Align centre"),
    alignment("right", "Align right"),
    bulletsItem(controller, hasBullets(first.role, first.style) && first.style.bulletStyle !== "none"),
    "separator",
    {
      icon: "textColor",
      label: "Text colour",
      color: first.style.color ?? theme.colors.text,
      panel: (button) =>
        buildSwatchGrid(controller, button, {
          current: () =>
            controller.elements().find((element) => element.kind === "text")?.style.color ??
            theme.colors.text,
          onPick: (color) =>
            restyleTexts(controller, ({ style: { levels } }) => ({
              style: { color, ...(levels && { levels: levels.map(({ color: own, ...level }) => level) }) },
              run: ({ color: own, ...run }) => run,
            })),
        }),
    },
  ];
}

function isBold(element: TextElement): boolean {
  return weightOf(element) >= BOLD;
}

/** Larger texts grow and shrink in larger steps. */
export function fontSizeStep(size: number): number {
  if (size >= 28) return 4;
  return size >= 20 ? 2 : 1;
}

interface TextChange {
  style: Partial<TextBoxStyle>;
  /** Words with a format of their own follow the box. */
  run?: (run: RichTextRun) => RichTextRun;
}

function restyleTexts(controller: StudioController, changeOf: (element: TextElement) => TextChange): void {
  patchSelection(controller, (element) => {
    if (element.kind !== "text") return undefined;
    const { style, run } = changeOf(element);
    const text = run ? restyleRuns(element.text, run) : element.text;
    return { style, ...(text !== element.text && { text }) };
  });
}

/** Paragraphs without a format of their own keep the way in which they are written. */
function restyleRuns(text: string, restyle: (run: RichTextRun) => RichTextRun): string {
  const paragraphs = text.split("\n").map((paragraph) => {
    const runs = parseRichText(paragraph);
    const restyled = runs.map(restyle);
    return JSON.stringify(runs) === JSON.stringify(restyled) ? paragraph : serializeRichText(restyled);
  });
  return paragraphs.join("\n");
}

function bulletsItem(controller: StudioController, isOn: boolean): BarItem {
  return {
    icon: "bullets",
    label: "Bullets",
    isActive: isOn,
    run: () =>
      patchSelection(controller, (element) => {
        if (element.kind !== "text") return undefined;
        const isList = isOn && element.role === "bullets";
        // Lists without bullets have levels that are only indented.
        const isUnmarked = !isOn && element.style.bulletStyle === "none";
        return {
          style: { bullets: !isOn, ...(isUnmarked && { bulletStyle: "circle" }) },
          ...(isList && { role: "body" }),
        };
      }),
  };
}

const ROLE_WEIGHTS: Partial<Record<TextRole, number>> = {
  title: 600,
  subtitle: 500,
  tracker: 600,
  label: 700,
};

function weightOf(element: TextElement): number {
  return element.style.fontWeight ?? ROLE_WEIGHTS[element.role] ?? 400;
}
