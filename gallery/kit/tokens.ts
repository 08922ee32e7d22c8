// Every design token, shown as what it is: a colour, a corner, a shadow, a size, a movement.
import { injectStyle } from "../../src/ui/style/injectStyle";
import { TOKENS_CSS } from "../../src/ui/style/tokens";
import { fromMarkup, section } from "./section";

/**
 * One group of tokens: which names belong to it and how a sample of one is drawn.
 */
interface Family {
  title: string;
  note: string;
  /**
   * Tested against the name without its `--pv-` prefix. The patterns have no `g` flag, so `test`
   * carries no position over from one token to the next.
   */
  names: RegExp;
  /** Inline style of the sample; the value stands in for "$". */
  style: string;
  /**
   * Markup inside the sample box; a family without it gets an empty box that shows the token by
   * its style alone.
   */
  sample?: string;
  /**
   * Selects rules in the stylesheet below, and `kit-value` and `kit-motion` also switch on extra
   * steps in `showTokens`.
   */
  className?: string;
}

/** In order: a token belongs to the first family that matches it. */
const FAMILIES: Family[] = [
  {
    title: "Motion",
    note: "Press a track to see its easing over the considered duration, or its duration.",
    names: /^(ease|duration)-/,
    style: "",
    className: "kit-motion",
  },
  {
    title: "Shadows",
    note: "Cards rest on a border; only floating layers cast a shadow.",
    names: /shadow/,
    style: "box-shadow: $",
    className: "kit-shadow",
  },
  {
    title: "Corners",
    note: "An element inside another takes the outer radius less the padding between them.",
    names: /^radius/,
    style: "border-radius: $",
    className: "kit-corner",
  },
  {
    title: "Type",
    note: "Sizes, families, weights, spacing and leading.",
    names: /^(font-size|text-(\d*x[sl]|sm|base|md|lg)$)/,
    style: "font-size: $",
    sample: "Ag",
    className: "kit-type",
  },
  {
    title: "Families",
    note: "Inter for the interface, Geist for display headings.",
    names: /^font-/,
    style: "font-family: $",
    sample: "Revenue 12.4%",
    className: "kit-family",
  },
  {
    title: "Text details",
    note: "Weights, letter spacing, leading and the strength of disabled controls.",
    names: /^(weight|tracking|leading|disabled)/,
    style: "",
    sample: "",
    className: "kit-value",
  },
  {
    title: "Sizes and spacing",
    note: "On a grid of 4 px.",
    names: /^(space-|control-height|icon-(chip|inline|menu|panel|toolbar|nav|dialog|grip))/,
    style: "width: $",
    className: "kit-length",
  },
  {
    title: "Roles",
    note: "What a colour is for. Style by these where one fits.",
    names: /^(?!c-|black|white)[a-z]+(-(?!\d|a\d)[a-z]+)*$/,
    style: "--sample: $",
    className: "kit-color",
  },
  {
    title: "Colours",
    note: "The scales behind the roles, with their transparent variants.",
    names: /./,
    style: "--sample: $",
    className: "kit-color kit-color--small",
  },
];

/**
 * Reads the tokens out of the stylesheet text, sorts them into families and gives each family a
 * section. A new token thus appears here by itself, as long as its declaration fits the pattern
 * below.
 */
export function showTokens(host: HTMLElement) {
  injectStyle("kit-token-styles", STYLES);
  // Takes only declarations that start at the beginning of a line and end with a semicolon on the
  // same line; indented or wrapped ones are passed over. A line `--pv-radius-8: 8px;` would give
  // the name `radius-8` and the value `8px`.
  const tokens = [...TOKENS_CSS.matchAll(/^--pv-([\w-]+): (.+);$/gm)].map(([, name, value]) => ({
    name,
    value,
  }));
  // Copies with fresh lists, so a second call starts empty and neither the pushes nor the reversal
  // below touch `FAMILIES`.
  const shown = FAMILIES.map((family) => ({ ...family, tokens: [] as typeof tokens }));
  // The first match wins: `text-sm` goes to Type, `text-muted` falls through to Roles, and
  // `slate-900-a10` to Colours because of its digits. The last family matches any name, which is
  // what the `!` relies on, so it has to stay last.
  for (const token of tokens) shown.find(({ names }) => names.test(token.name))!.tokens.push(token);
  // Matching needs the narrow families first, while the page shows the reverse: Colours at the
  // top, Motion at the bottom.
  for (const { title, note, tokens: members, style, sample = "", className = "" } of shown.reverse()) {
    section(host, `${title} <small>${members.length}</small>`, note, (body) => {
      // Replaces the class `kit-body` that `section` gave the element.
      body.className = "kit-tokens";
      for (const { name, value } of members) {
        const element = fromMarkup(
          `<figure class="${className}"><div>${sample}</div><figcaption></figcaption></figure>`,
        );
        // The sample refers to the variable instead of the value read from the text, so it shows
        // what the page resolves at that point. Only the first `$` is replaced; a style may hold
        // one at most.
        (element.firstElementChild as HTMLElement).style.cssText = style.replace("$", `var(--pv-${name})`);
        element.lastElementChild!.textContent = name;
        element.title = `--pv-${name}: ${value}`;
        // Families of this kind have no style to show, so the value itself is written into the
        // box.
        if (className === "kit-value") element.firstElementChild!.textContent = value;
        if (className === "kit-motion") makeTrack(element.firstElementChild as HTMLElement, name);
        body.append(element);
      }
    });
  }
}

/**
 * Makes a track with a ball whose transition uses the token. An easing needs a duration and a
 * duration an easing, so the missing half is filled in with a fixed token.
 */
function makeTrack(track: HTMLElement, name: string) {
  const ball = document.createElement("button");
  ball.ariaLabel = `Play ${name}`;
  track.append(ball);
  // `ease-standard` runs over `duration-considered`; `duration-considered` becomes `considered`
  // and runs with `ease-standard`. Both of these tokens must exist, or the transition has nothing
  // to resolve.
  const [duration, ease] = name.startsWith("ease")
    ? ["considered", name]
    : [name.slice("duration-".length), "ease-standard"];
  ball.style.transition = `translate var(--pv-duration-${duration}) var(--pv-${ease})`;
  // The listener sits on the track, and a click on the ball bubbles up to it, so either one plays
  // the movement. The next click sends the ball back.
  track.addEventListener("click", () => track.classList.toggle("is-moved"));
}

/**
 * The ball's path follows from the track: 140px wide, less 3px padding on both sides and the 20px
 * ball, leaves the 114px in the last rule. Change one of these and the last rule has to change
 * too.
 */
const STYLES = `
.kit-section small { color: var(--pv-text-muted); font-size: var(--pv-text-sm); font-weight: 400; }
.kit-tokens { display: flex; flex-wrap: wrap; gap: 16px 12px; }
.kit-tokens figure { width: 92px; margin: 0; }
.kit-tokens figcaption { margin-top: 6px; overflow: hidden; color: var(--pv-text-secondary); font-size: 10px; line-height: 1.25; overflow-wrap: anywhere; }
.kit-color > div { height: 44px; border-radius: var(--pv-radius-8); box-shadow: inset 0 0 0 1px var(--pv-slate-900-a10); background: linear-gradient(var(--sample), var(--sample)), repeating-conic-gradient(#ddd 0 25%, #fff 0 50%) 0 0 / 12px 12px; }
.kit-tokens .kit-color--small { width: 64px; }
.kit-color--small > div { height: 32px; }
.kit-corner > div { height: 60px; border: 1px solid var(--pv-border-strong); background: var(--pv-surface-muted); }
.kit-shadow > div { height: 44px; margin: 8px 8px 18px; border-radius: var(--pv-radius-8); background: var(--pv-surface); }
.kit-tokens:has(.kit-shadow) { padding: 12px; border-radius: var(--pv-radius-control); background: var(--pv-slate-100); }
.kit-type > div { display: flex; align-items: end; height: 44px; line-height: 1.1; }
.kit-tokens .kit-family { width: 150px; }
.kit-family > div { font-size: 18px; white-space: nowrap; }
.kit-value > div { font-size: 18px; }
.kit-length > div { height: 12px; border-radius: 2px; background: var(--pv-accent-subtle); box-shadow: inset 0 0 0 1px var(--pv-accent); }
.kit-tokens .kit-motion { width: 140px; }
.kit-motion > div { padding: 3px; border-radius: 99px; background: var(--pv-surface-muted); cursor: pointer; }
.kit-motion button { display: block; width: 20px; height: 20px; border: 0; border-radius: 50%; background: var(--pv-accent); }
.kit-motion .is-moved button { translate: 114px; }
`;
