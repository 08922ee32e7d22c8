// The bar for text boxes, and for shapes with a text on them.
import { hasBullets } from "../../deck/model/bullets";
import type { SlideElement, TextBoxStyle, TextRole } from "../../deck/model/schemas";
import { parseRichText, type RichTextRun, serializeRichText } from "../../deck/richText";
import type { SlideCanvas } from "../canvas/slideCanvas";
import { patchSelection, type StyledElement } from "../elements/elementCommands";
import { effectiveFontSize } from "../elements/elementFactories";
import type { StudioController } from "../studioController";
import type { BarItem } from "./barControls";
import { swatchPanel } from "./swatchPanel";

const [SMALLEST, LARGEST] = [6, 120];
const BOLD = 600;

/** The words selected in a text under edit. */
export type Words = Pick<SlideCanvas, "restyleWords">;

/** Each command changes the selected words, else every selected text; `first` tells what the bar shows. */
export function textItems(controller: StudioController, words: Words, first: StyledElement): BarItem[] {
  const { theme } = controller.deck;
  const sizeOf = (element: StyledElement) => effectiveFontSize(element, theme);
  const align = first.style.align ?? (first.kind === "shape" ? "center" : "left");

  const resize = (direction: -1 | 1) => {
    const resized = (size: number) =>
      Math.min(LARGEST, Math.max(SMALLEST, size + direction * fontSizeStep(size)));
    if (words.restyleWords((run) => ({ ...run, size: resized(run.size ?? sizeOf(first)) }))) return;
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
    { icon: "minus", label: "Smaller", isForWords: true, run: () => resize(-1) },
    {
      value: Math.round(sizeOf(first) * 10) / 10,
      label: "Text size",
      range: [SMALLEST, LARGEST],
      onPick: (size) => {
        if (!words.restyleWords((run) => ({ ...run, size })))
          restyleTexts(controller, ({ style }) => textOfSize(style, size));
      },
    },
    { icon: "plus", label: "Larger", isForWords: true, run: () => resize(1) },
    "separator",
    {
      icon: "bold",
      label: "Bold",
      isActive: isBold(first),
      isForWords: true,
      run: () => words.restyleWords("bold") || toggleTextLook(controller, "bold"),
    },
    alignment("left", "Align left"),
    alignment("center", "Align centre"),
    alignment("right", "Align right"),
    ...(first.kind === "text" ? [bulletsItem(controller, hasBullets(first.role, first.style))] : []),
    "separator",
    {
      icon: "textColor",
      label: "Text colour",
      color: first.style.color ?? theme.colors.text,
      isForWords: true,
      panel: (button) =>
        swatchPanel(controller, button, {
          current: () => controller.elements().flatMap(styled)[0]?.style.color ?? theme.colors.text,
          onPick: (color) => {
            if (!words.restyleWords((run) => ({ ...run, color })))
              restyleTexts(controller, () => ({ style: { color }, run: ({ color: own, ...run }) => run }));
          },
        }),
    },
  ];
}

/** All of one size, as it was asked for. */
function textOfSize({ levels }: TextBoxStyle, fontSize: number): TextChange {
  return {
    style: { fontSize, ...(levels && { levels: levels.map(({ fontSize: own, ...level }) => level) }) },
    run: ({ size, ...run }) => run,
  };
}

/** For every selected text, as the first one isn't. */
export function toggleTextLook(controller: StudioController, look: "bold" | "italic"): void {
  const [first] = controller.elements().flatMap(styled);
  if (!first) return;
  const style: Partial<TextBoxStyle> =
    look === "bold" ? { fontWeight: isBold(first) ? 400 : 700 } : { italic: !first.style.italic };
  restyleTexts(controller, () => ({ style, run: ({ [look]: own, ...run }) => run }));
}

function isBold(element: StyledElement): boolean {
  return weightOf(element) >= BOLD;
}

/** Larger texts grow and shrink in larger steps. */
export function fontSizeStep(size: number): number {
  if (size >= 28) return 4;
  return size >= 20 ? 2 : 1;
}

/** A text box as it is, a shape with the style of its text; nothing for other elements. */
export function styled(element: SlideElement): StyledElement[] {
  if (element.kind === "text") return [element];
  return element.kind === "shape" ? [{ ...element, style: element.textStyle ?? {} }] : [];
}

interface TextChange {
  style: Partial<TextBoxStyle>;
  /** Words with a format of their own follow the box. */
  run?: (run: RichTextRun) => RichTextRun;
}

function restyleTexts(controller: StudioController, changeOf: (element: StyledElement) => TextChange): void {
  patchSelection(controller, (element) => {
    const [text] = styled(element);
    if (!text) return undefined;
    const { style, run } = changeOf(text);
    const changed = run && text.text ? restyleRuns(text.text, run) : text.text;
    return {
      [element.kind === "text" ? "style" : "textStyle"]: style,
      ...(changed !== text.text && { text: changed }),
    };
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
        return { style: { bullets: !isOn }, ...(isList && { role: "body" }) };
      }),
  };
}

const ROLE_WEIGHTS: Partial<Record<TextRole, number>> = {
  title: 600,
  subtitle: 500,
  tracker: 600,
  label: 700,
};

function weightOf(element: StyledElement): number {
  const ownWeight = element.kind === "text" ? ROLE_WEIGHTS[element.role] : 600;
  return element.style.fontWeight ?? ownWeight ?? 400;
}
