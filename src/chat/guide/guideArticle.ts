import type { FeatureFlagName } from "../../platform/featureFlags";
import type { IconName } from "../../ui/icons";

export type GuideCollection = "start" | "numbers" | "types" | "data" | "annotations" | "style";

export interface GuideArticle {
  /** Lower-case letters, digits and hyphens: the target of a guide link. */
  id: string;
  title: string;
  collection: GuideCollection;
  icon: IconName;
  /** Words that a user might search for. */
  keywords: readonly string[];
  intro: string;
  /** Numbered from 1 when shown. */
  steps: readonly string[];
  media: readonly GuidePicture[];
  /** The chart editor's control that the article is about, the chart part to select first, and a field of its panel. */
  show?: { control: string; select?: "bar:" | "label:segments:" | "axis:x:cat" | "none"; field?: string };
  flag?: FeatureFlagName;
}

/** The file belongs to the host that shows the article. */
export interface GuidePicture {
  file: string;
  alt: string;
  width: number;
  height: number;
  afterStep: number;
}

type ArticleSource = Omit<GuideArticle, "media"> & { pictures: readonly [afterStep: number, alt: string][] };

const PICTURE_SIZE = { width: 960, height: 540 };

/** Pictures are named after their article, and counted from 1. */
export function guideArticle({ pictures, ...article }: ArticleSource): GuideArticle {
  const media = pictures.map(([afterStep, alt], index) => ({
    file: `${article.id}-${index + 1}.png`,
    alt,
    ...PICTURE_SIZE,
    afterStep,
  }));
  return { ...article, media };
}

/** Stands for the platform's modifier key in an article's text. */
export const MOD = "{mod}";

/** Keys as an article's text writes them. */
export function kbd(...keys: string[]): string {
  return keys.map((key) => `\`${key}\``).join(" ");
}
