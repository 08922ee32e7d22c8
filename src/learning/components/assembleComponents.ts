// Gathers the instances of one kind and look into a component, and builds it from a typical one.

import { groupBy, maxBy } from "../../base/lists";
import { createPause } from "../../base/pause";
import { componentFromElements } from "../../deck/components/fromElements";
import { frameArea } from "../../deck/components/geometry";
import { getKind } from "../../deck/components/kinds";
import type { Component } from "../../deck/components/model";
import type { SlideElement } from "../../deck/model/schemas";
import type { ComponentInstance } from "../pipeline/pipelineTypes";
import { lookLabel, variantKey } from "./componentLooks";
import { classRepresentative, distinctRefs, itemCount } from "./congruence";
import { type JudgedCandidate, slideInstances } from "./slideInstances";
import { withUprightFrame } from "./uprightRules";

export interface RecognizedInstance extends ComponentInstance {
  items: number;
  confidence: number;
}

/** One future component. */
interface ComponentVariant {
  kind: string;
  members: JudgedCandidate[];
  /** The member that the component is built from. */
  typical: JudgedCandidate;
  slides: number;
  /** Rises with the component's size and the number of its slides. */
  score: number;
}

/** The components, those that matter most first, and all their places on the slides. */
export async function assembleComponents(
  candidates: readonly JudgedCandidate[],
  maxComponents: number,
  log: (line: string) => void,
): Promise<{ components: Component[]; instances: RecognizedInstance[] }> {
  const pause = createPause();
  const accepted: JudgedCandidate[][] = [];
  for (const ofSlide of groupBy(candidates, ({ ref }) => ref).values()) {
    await pause();
    accepted.push(slideInstances(ofSlide, log));
  }
  const variants = withinBudget(variantsOf(accepted.flat()), maxComponents, log);
  const components: Component[] = [];
  for (const variant of variants) components.push(buildComponent(variant, components));
  const instances = variants.flatMap(({ kind, members }, i) =>
    members.map((member) => ({
      ref: member.ref,
      componentId: components[i].id,
      kind,
      elementIds: member.els.map(({ id }) => id),
      frame: member.box,
      items: itemCount(member),
      confidence: member.cls.confidence,
    })),
  );
  return { components, instances };
}

/** The highest score first. */
function variantsOf(instances: readonly JudgedCandidate[]): ComponentVariant[] {
  const classes = [...groupBy(instances, ({ cls }) => cls)].map(([{ kind }, members]) => ({
    kind,
    members,
    typical: classRepresentative(members),
  }));
  const alike = groupBy(classes, ({ kind, typical }) => `${kind}|${variantKey(typical)}`);
  return [...alike.values()]
    .map((group) => {
      const { kind, typical } = maxBy(group, ({ members }) => distinctRefs(members).length) ?? group[0];
      const members = group.flatMap((cls) => cls.members);
      const slides = distinctRefs(members).length;
      return { kind, members, typical, slides, score: slides * frameArea(typical.box) };
    })
    .sort((a, b) => b.score - a.score);
}

/** Every kind keeps its main variant, which takes the members of the kind's variants beyond the budget. */
function withinBudget(
  variants: readonly ComponentVariant[],
  maxComponents: number,
  log: (line: string) => void,
): ComponentVariant[] {
  const mainOf = (kind: string) => variants.find((variant) => variant.kind === kind) ?? variants[0];
  const selected = new Set(variants.map(({ kind }) => mainOf(kind)));
  for (const variant of variants) {
    if (selected.size < maxComponents) selected.add(variant);
    if (selected.has(variant)) continue;
    const { kind, slides, members } = variant;
    mainOf(kind).members.push(...members);
    log(
      `variant of ${kind} on ${slides} slides folded into the main ${kind} component (beyond ${maxComponents} components)`,
    );
  }
  return variants.filter((variant) => selected.has(variant));
}

function buildComponent(
  { kind, typical, members }: ComponentVariant,
  earlier: readonly Component[],
): Component {
  const ordinal = earlier.filter((component) => component.kind === kind).length + 1;
  const base = `${getKind(kind)?.name}${ordinal > 1 ? ` (${lookLabel(typical)})` : ""}`;
  const namesakes = earlier.filter(({ name }) => name === base || name.startsWith(`${base} #`)).length;
  const refs = distinctRefs(members);
  const component = componentFromElements(kind, prepareComponentElements(typical), {
    id: `cmp-${kind}-${ordinal}`,
    name: namesakes > 0 ? `${base} #${namesakes + 1}` : base,
    source: { refs, count: members.length },
  });
  return refs.length < 2 ? { ...component, example: true } : component;
}

/** In the slide's stacking order. In reading order, a panel could come after its text and cover it. */
function prepareComponentElements({ slide, els }: JudgedCandidate): SlideElement[] {
  return slide.elements.filter((element) => els.includes(element)).map(withUprightFrame);
}
