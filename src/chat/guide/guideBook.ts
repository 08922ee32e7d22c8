// Short how-to articles about the chart editor. An agent links one as [its title](guide:its-id).

import type { GuideArticle } from "./guideArticle";
import { GUIDE_ARTICLES } from "./guideArticles";

export const GUIDE_LINK_PREFIX = "guide:";
/** Raised on a clicked guide link with the detail {id}. It bubbles, also out of a shadow root. */
export const GUIDE_LINK_EVENT = "pv:guide-link";

export function guideArticleById(id: string): GuideArticle | undefined {
  return GUIDE_ARTICLES.find((article) => article.id === id);
}
