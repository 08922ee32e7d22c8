// The content of a custom chart's "Spec and history" panel.
import type { CustomChartSpec } from "../../kernel/model/chartModel";
import {
  type CustomRuleGroup,
  type CustomSpecFault,
  customSpecFaults,
} from "../../models/custom/customRules";
import { element } from "../../ui/element";

/** In the order in which they are listed. */
const CUSTOM_CHECK_GROUPS: Readonly<Record<CustomRuleGroup, string>> = {
  data: "Data by reference to the chart table",
  code: "No expressions or custom code",
  colors: "Colours from the palette only",
  keys: "Allowed keys and sizing",
};

/**
 * Builds new elements at each call, so the result does not follow later changes of the spec. A
 * missing spec gives no history section, and "{}" as the spec's text.
 */
export function customPanelSections(custom: CustomChartSpec | undefined): HTMLElement[] {
  const history = (custom?.history ?? []).map(({ at, prompt }) =>
    element("li", "", element("time", "", localTime(at)), element("span", "", prompt)),
  );
  // A group with faults shows its messages in one line after its name, joined by spaces; a group
  // without them shows the name alone, as passed.
  const checks = groupCustomChecks(customSpecFaults(custom?.spec)).map(({ name, messages }) =>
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

/** The rules for keys are listed only when one is broken. */
function groupCustomChecks(faults: readonly CustomSpecFault[]) {
  // Entries come in the order in which the groups are written above. A group without faults stays
  // in the list with no messages, except `keys`, which is dropped.
  return Object.entries(CUSTOM_CHECK_GROUPS).flatMap(([group, name]) => {
    const messages = faults.filter((fault) => fault.group === group).map(({ message }) => message);
    return group === "keys" && messages.length === 0 ? [] : [{ name, messages }];
  });
}

function localTime(at: string): string {
  const date = new Date(at);
  // A text that is no date is shown as it stands, instead of "Invalid Date".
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
