/*
 * Builds the tab for a style's writing rules, title examples and summary, all edited in the style
 * itself and saved after each change. The two lists work differently. Each rule's row holds its
 * rule object and writes into it, so the rows aren't redrawn while someone types. Title examples
 * are replaced by a new array at each change and the list is then drawn again, so they must be
 * read from the style each time.
 */
import { newId } from "../../../deck/model/schemas";
import type { WritingRule } from "../../../deck/style/styleSchema";
import { createButton } from "../../../ui/controls/button";
import { switchControl, textField } from "../../../ui/controls/fields";
import { element } from "../../../ui/element";
import { studioIcon, studioIconHtml } from "../../../ui/icons/studioIcon";
import { iconButton, onEnter, textInput } from "../../widgets/controls";
import type { StyleTabContext } from "../tabContext";
import { card, deleteWithUndo, tabElement, writeTo } from "./tabParts";

/** The rules, title examples and summary that are part of every prompt. */
export function writingTab(context: StyleTabContext): HTMLElement {
  const { style } = context;
  const setSummary = (text: string) => writeTo(context, style.writing, "summary")(text);
  const summary = card("", textField("Summary", style.writing.summary, setSummary, { rows: 5 }));
  const aside = element("div", "pvs-st-stack", titleExamplesCard(context), summary);
  return tabElement("pvs-st-cols", rulesCard(context), aside);
}

function rulesCard(context: StyleTabContext): HTMLElement {
  const { style, save } = context;
  const rows = element("div", "", ...style.writing.rules.map((rule) => writingRuleRow(context, rule)));
  function addRule() {
    // The same object goes into the style and into the new row, so what is typed in the row lands
    // in the saved rule. The focus goes to the rule's text, the first input in the row.
    const rule = { id: newId("rule"), rule: "", on: true };
    style.writing.rules.push(rule);
    save();
    rows.appendChild(writingRuleRow(context, rule)).querySelector("input")?.focus();
  }
  return card(
    "Rules",
    rows,
    createButton({ icon: studioIconHtml("plus", 14), label: "Add rule", onClick: addRule }),
  );
}

function writingRuleRow(context: StyleTabContext, rule: WritingRule): HTMLElement {
  function input(label: string, value: string, onInput: (text: string) => void) {
    const el = textInput("pvs-ln-inline", { label, placeholder: label, value }, onInput);
    el.addEventListener("pointerenter", () => {
      // Measured on each entry, since both the text and the width may have changed: the tooltip
      // appears only when the text is cut off.
      el.title = el.scrollWidth > el.clientWidth ? el.value : "";
    });
    return el;
  }
  function example(key: "bad" | "good", label: string) {
    const field = input(label, rule[key] ?? "", (text) => {
      // A cleared example is removed from the rule and not kept as an empty text.
      if (text) rule[key] = text;
      else delete rule[key];
      context.save();
    });
    return element(
      "div",
      `pvs-st-example is-${key}`,
      studioIcon(key === "bad" ? "close" : "check", 12),
      field,
    );
  }
  const toggle = switchControl(rule.on, "Rule on", (isOn) => {
    // `row` is declared further down, which works because this runs only when the switch is used,
    // after the row exists.
    row.classList.toggle("is-off", !isOn);
    writeTo(context, rule, "on")(isOn);
  });
  const remove = () => deleteWithUndo(context, ({ writing }) => writing.rules, rule.id, "Rule deleted");
  const texts = element(
    "div",
    "pvs-st-rule-texts",
    input("Rule", rule.rule, writeTo(context, rule, "rule")),
    example("bad", "Bad example"),
    example("good", "Good example"),
  );
  const row = element("div", "pvs-st-rule", texts, toggle, iconButton("trash", "Delete rule", remove));
  row.classList.toggle("is-off", !rule.on);
  row.dataset.rule = rule.id;
  return row;
}

function titleExamplesCard({ style, save }: StyleTabContext): HTMLElement {
  const list = element("div", "pvs-st-titles");
  const input = textInput("pvs-input", { label: "Add a title example", placeholder: "Add a title example" });

  function setExamples(examples: string[]) {
    style.writing.titleExamples = examples;
    save();
    draw();
  }

  function draw() {
    const { titleExamples } = style.writing;
    const rows = titleExamples.map((title, index) => {
      // `toSpliced` returns a copy, and removing by index takes out just this entry even if the
      // same title is listed twice. The index stays right because each change redraws the list.
      const remove = () => setExamples(titleExamples.toSpliced(index, 1));
      return element(
        "div",
        "",
        element("span", "", title),
        iconButton("close", "Remove example", remove, 14),
      );
    });
    list.replaceChildren(...(rows.length > 0 ? rows : [element("p", "pvs-ln-note", "None yet")]));
  }

  onEnter(input, (title) => {
    input.value = "";
    setExamples([...style.writing.titleExamples, title]);
  });
  draw();
  return card("Title examples", list, input);
}
