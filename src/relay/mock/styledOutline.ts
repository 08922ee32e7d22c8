/*
 * Turns a deck layout into the slides of an outline: cover, agenda, the slides of each section,
 * end. A section gathers its own steps, and their slides get wording from `contentSlide` and a
 * template or archetype from `layoutChoice`. Frame slides take the template of the first step of
 * their kind, or none.
 */
import { listOf } from "../../base/fieldsOf";
import { type Fields, recordsOf, textOf } from "../outsideData";

/**
 * Steps of these kinds are kept out of the sections, since `frameSlide` makes such slides.
 */
const FRAME_KINDS = ["cover", "agenda", "section-divider", "end"];

/** An outline that follows a style's deck layout, as `get_deck` and `list_slide_templates` describe it. */
export function styledOutline(title: string, layout: Fields, templates: Fields[]): Fields[] {
  const sections = listOf(layout.sections).map(textOf);
  const steps = recordsOf(layout.steps);
  const frameSlide = (kind: string, slideTitle: string, bullets: string[], section?: string) => {
    const templateId = steps.find((step) => step.kind === kind)?.templateId;
    return { title: slideTitle, bullets, kind, section, templateId };
  };

  // The agenda isn't repeated before the first section, where the opening agenda has just been. A
  // step without a section goes to the first, and `position` restarts at 0 in each section.
  const body = sections.flatMap((section, index) => [
    ...(index > 0 && layout.agendaRepeats ? [frameSlide("agenda", "Agenda", sections, section)] : []),
    ...(layout.dividers ? [frameSlide("section-divider", section, [], section)] : []),
    ...steps
      .filter((step) => !FRAME_KINDS.includes(textOf(step.kind)) && (step.section || sections[0]) === section)
      .map((step, position) => ({
        ...contentSlide(step, section),
        ...layoutChoice(step, position, templates),
      })),
  ]);
  return [
    frameSlide("cover", title, ["Steering committee, October"]),
    frameSlide("agenda", "Agenda", sections),
    ...body,
    frameSlide("end", "Thank you", []),
  ];
}

function contentSlide(step: Fields, section: string): Fields {
  const purpose = textOf(step.purpose);
  const kind = textOf(step.kind);
  // "5 points" in the purpose gives five bullets; without such a number there are three.
  const length = Number(/(\d+) points/.exec(purpose)?.[1] ?? 3);
  return {
    title: `${purpose} in ${section}`,
    bullets: Array.from({ length }, (_, index) => `Point ${index + 1} for ${section}`),
    kind: kind || "chart-with-comments",
    section,
    topic: (kind || "content").split("-").slice(0, 2).join(" "),
  };
}

/** Every second slide names only an archetype, so that the flow has templates to match. */
function layoutChoice({ templateId }: Fields, position: number, templates: Fields[]): Fields {
  return position % 2 === 0
    ? { templateId }
    : { archetype: templates.find(({ id }) => id === templateId)?.archetype };
}
