import type { FeatureFlagName } from "../../platform/featureFlags";
import type { IconName } from "../../ui/icons";

export type GuideCollection = "start" | "numbers" | "types" | "data" | "annotations" | "style";

export interface GuideArticle {
  /** Lower-case letters, digits and hyphens: the target of a guide link. */
  id: string;
  title: string;
  collection: GuideCollection;
  icon: IconName;
  /** The chart editor's control that the article is about, the chart part to select first, and a field of its panel. */
  show?: { control: string; select?: "bar:" | "label:segments:" | "axis:x:cat" | "none"; field?: string };
  flag?: FeatureFlagName;
}

/** Stands for the platform's modifier key in an article's text. */
export const MOD = "{mod}";

/** Keys as an article's text writes them. */
export function kbd(...keys: string[]): string {
  return keys.map((key) => `\`${key}\``).join(" ");
}
