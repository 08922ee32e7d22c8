// What a custom chart's "Spec and history" panel shows.
import type { CustomChartSpec } from "../../kernel/model/chartModel";
import { validateCustomSpec } from "../../models/custom/customRules";
import { element } from "../../ui/element";

const CUSTOM_CHECK_GROUPS = {
  data: "Data by reference to the chart table",
  code: "No expressions or custom code",
  colors: "Colours from the palette only",
  keys: "Allowed keys and sizing",
} as const;

/** The first that matches a rule's message decides its group. */
const GROUP_TESTS = [
  [/top-level key|"width"/, CUSTOM_CHECK_GROUPS.keys],
  [/colour/i, CUSTOM_CHECK_GROUPS.colors],
  [/expression|transform|calculate|filter|usermeta/i, CUSTOM_CHECK_GROUPS.code],
  [/\bdata\b|datasets/i, CUSTOM_CHECK_GROUPS.data],
] as const;

export function customRuleMessages(custom: CustomChartSpec | undefined): string[] {
  const check = validateCustomSpec(custom?.spec);
  return check.ok ? [] : check.errors;
}

export function customPanelSections(custom: CustomChartSpec | undefined): HTMLElement[] {
  const history = (custom?.history ?? []).map(({ at, prompt }) =>
    element("li", "", element("time", "", localTime(at)), element("span", "", prompt)),
  );
  const checks = groupCustomChecks(customRuleMessages(custom)).map(({ name, messages }) =>
    messages.length > 0
      ? element("li", "pv-custom-check is-fail", `${name}: ${messages.join(" ")}`)
      : element("li", "pv-custom-check", name),
  );
  return [
    ...(history.length > 0 ? [section("History", element("ul", "", ...history))] : []),
    section("Plovinta checks", element("ul", "", ...checks)),
    section("Spec", element("pre", "", JSON.stringify(custom ?? {}, null, 2))),
  ];
}

/** The last group takes what fits no other, and is listed only then. */
function groupCustomChecks(messages: readonly string[]) {
  const groupOf = (message: string) =>
    GROUP_TESTS.find(([pattern]) => pattern.test(message))?.[1] ?? CUSTOM_CHECK_GROUPS.keys;
  return Object.values(CUSTOM_CHECK_GROUPS)
    .map((name) => ({ name, messages: messages.filter((message) => groupOf(message) === name) }))
    .filter((group) => group.name !== CUSTOM_CHECK_GROUPS.keys || group.messages.length > 0);
}

function localTime(at: string): string {
  const date = new Date(at);
  if (Number.isNaN(date.getTime())) return at;
  return date.toLocaleString(undefined, {
    month: "short",
    day: "numeric",
    hour: "numeric",
    minute: "2-digit",
  });
}

function section(heading: string, body: HTMLElement): HTMLElement {
  return element("section", "", element("h4", "", heading), body);
}
