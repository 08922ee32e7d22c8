import * as z from "zod";

const color = z.string();

/** The look of one kind of agenda row, limited to what differs from the other kind. */
const agendaRowSchema = z.object({
  label: z
    .object({
      color: color.optional(),
      fontWeight: z.union([z.literal(400), z.literal(500), z.literal(600), z.literal(700)]).optional(),
      italic: z.boolean().optional(),
    })
    .optional(),
  /** `color` is that of the text in the marker. */
  marker: z.object({ fill: color.optional(), stroke: color.optional(), color: color.optional() }).optional(),
});

/** How a company's agenda marks the current section against the others. */
export const agendaLookSchema = z.object({
  /** A translucent panel over the other rows. */
  dim: z.object({ color, alpha: z.number().min(0).max(1) }).optional(),
  current: agendaRowSchema.optional(),
  other: agendaRowSchema.optional(),
});

export type AgendaRowLook = z.infer<typeof agendaRowSchema>;
export type AgendaLook = z.infer<typeof agendaLookSchema>;
