/*
 * Keeps each uploaded chart in a JSON file of its own and serves it as a slide layout with one
 * element. An upload is checked, then gets an id, an owner, a time and a separate key for each
 * copy of its chart; a file is checked again whenever it is read. For signed-in callers chartFor
 * picks the copy that they may see, and asLayout puts the key of just that copy into the answer.
 * The chart route asks for no account, as knowing the id and the key is what opens a chart.
 * Nothing is cached, so a listing of templates reads the folder anew.
 */
import { randomBytes } from "node:crypto";
import { mkdir, readdir } from "node:fs/promises";
import { join } from "node:path";
import { z } from "zod";
import { parseJson } from "../src/base/parseJson";
import type { Claims } from "./accounts";
import { readWhole, writeWhole } from "./files";
import { type Call, LARGE_BODY_BYTES, Refusal, type Route } from "./http";

/**
 * An inch has 914,400 EMU and 72 points, which makes 12,700 EMU a point. The slide of 960 by 540
 * points is thus 12,192,000 by 6,858,000 EMU.
 */
const EMU_PER_POINT = 12_700;
const SLIDE = { widthEmu: 960 * EMU_PER_POINT, heightEmu: 540 * EMU_PER_POINT };

/**
 * The loose objects keep fields that the schema doesn't name, so table and spec are stored as they
 * came. An empty preview is allowed and becomes null in asLayout.
 */
const chartSchema = z.object({
  model: z.object({ table: z.looseObject({}), spec: z.looseObject({}) }),
  previewDataUrl: z.literal("").or(z.string().startsWith("data:image/png;base64,")),
});
const uploadSchema = z.object({
  name: z.string().trim().min(1),
  category: z.string(),
  visibility: z.enum(["private", "team", "public"]),
  /** Frame on the slide, in points. */
  frame: z.object({ x: z.number(), y: z.number(), w: z.number().positive(), h: z.number().positive() }),
  own: chartSchema,
  /** The scrubbed copy. */
  shared: chartSchema.optional(),
});
/** Pages read a layout's chart without a token, like a hosted one, so its key is given only to users who may see it. */
const keptChartSchema = chartSchema.extend({ key: z.string() });
const storedSchema = uploadSchema.extend({
  id: z.string(),
  owner: z.string(),
  updatedAt: z.string(),
  own: keptChartSchema,
  shared: keptChartSchema.optional(),
});

type Template = z.infer<typeof storedSchema>;

/**
 * Saved charts, each served as a layout whose page holds that one chart. All accounts of this service are one team. As
 * public templates aren't reviewed here, they are visible only to their owners, and the gallery stays empty.
 */
export function templateRoutes(folder: string, caller: (call: Call) => Claims): Route[] {
  /** Nothing for a file that is missing or damaged. */
  async function read(id: string): Promise<Template | undefined> {
    // The id becomes part of a path. It must have passed a pattern of 24 hex digits first, as it
    // has in the routes and in readAll, so that it can't lead out of the folder.
    const stored = await readWhole(join(folder, `${id}.json`));
    if (!stored) return undefined;
    const template = storedSchema.safeParse(parseJson(stored.toString("utf8"))).data;
    if (!template) console.warn(`[service] the template ${id} couldn't be read`);
    return template;
  }

  async function readAll(): Promise<Template[]> {
    // On first use the folder doesn't exist yet, and readdir would throw.
    await mkdir(folder, { recursive: true });
    // Names that don't fit the pattern yield an empty list, which flatMap drops, so other files in
    // the folder are ignored.
    const ids = (await readdir(folder)).flatMap((name) => /^([0-9a-f]{24})\.json$/.exec(name)?.[1] ?? []);
    const templates = (await Promise.all(ids.map(read))).filter((template) => template !== undefined);
    // The times come from toISOString, in UTC and with a fixed width, so comparing them as text
    // puts the newest first.
    return templates.sort((a, b) => b.updatedAt.localeCompare(a.updatedAt));
  }

  return [
    [
      "POST",
      /^\/api\/templates$/,
      async (call) => {
        const { sub } = caller(call);
        const upload = uploadSchema.safeParse(await call.json(LARGE_BODY_BYTES)).data;
        if (!upload) throw new Refusal(400, "A template needs a name, a place on its slide and its chart.");
        if (upload.visibility !== "private" && !upload.shared)
          throw new Refusal(400, "A shared template needs a scrubbed copy of its chart.");
        // The service's own fields follow the spread, so an upload can't choose its id or owner.
        // The two copies get different keys, so whoever is given the shared one doesn't learn the
        // address of the original.
        const template: Template = {
          ...upload,
          id: randomId(),
          owner: sub,
          updatedAt: new Date().toISOString(),
          own: { ...upload.own, key: randomId() },
          shared: upload.shared && { ...upload.shared, key: randomId() },
        };
        await writeWhole(join(folder, `${template.id}.json`), JSON.stringify(template));
        return { status: 201, body: { template: asLayout(template, template.own) } };
      },
    ],
    [
      "GET",
      /^\/api\/templates$/,
      async (call) => {
        const { sub } = caller(call);
        const query = call.url.searchParams;
        const tab = query.get("tab") ?? "mine";
        // The "mine" tab shows the caller's templates of any visibility, the "team" tab those
        // shared with the team, the caller's own included. Any other tab stays empty.
        const isListed = ({ owner, visibility }: Template) =>
          tab === "mine" ? owner === sub : tab === "team" && visibility === "team";
        const listed = query.get("category") === "component" ? [] : (await readAll()).filter(isListed);
        const templates = listed.flatMap((template) => {
          const chart = chartFor(template, sub);
          return chart ? [asLayout(template, chart)] : [];
        });
        return { body: { templates } };
      },
    ],
    [
      "GET",
      /^\/api\/templates\/([0-9a-f]{24})$/,
      async (call) => {
        const { sub } = caller(call);
        const template = await read(call.path[0] ?? "");
        const chart = template && chartFor(template, sub);
        // A template that the caller may not see gets the same answer as one that doesn't exist,
        // so the answer doesn't reveal it.
        if (!template || !chart) throw new Refusal(404, "This template doesn't exist.");
        return { body: { template: asLayout(template, chart) } };
      },
    ],
    [
      "GET",
      /^\/api\/charts\/([0-9a-f]{24})-([0-9a-f]{24})$/,
      async ({ path: [id = "", key] }) => {
        const template = await read(id);
        const chart = [template?.own, template?.shared].find((each) => each && each.key === key);
        if (!template || !chart) throw new Refusal(404, "This chart doesn't exist.");
        return { body: { id: `${id}-${key}`, model: chart.model, updatedAt: template.updatedAt } };
      },
    ],
  ];
}

/** Others only ever get the scrubbed copy and its picture. */
const chartFor = ({ owner, visibility, own, shared }: Template, account: string) =>
  owner === account ? own : visibility === "team" ? shared : undefined;

/**
 * Twelve bytes make 24 hex digits, the length that the route patterns and the file name pattern in
 * readAll expect. They have to change together.
 */
const randomId = () => randomBytes(12).toString("hex");

/**
 * Points become EMU here: a frame with x = 72 is moved by 72 × 12,700 = 914,400. The scale stays
 * 1, so the size alone decides how large the chart is.
 */
function asLayout(template: Template, { previewDataUrl, key }: Template["own"]) {
  const { id, name, visibility, updatedAt, frame } = template;
  const chart = {
    kind: "chart",
    id: "chart",
    remoteChartId: `${id}-${key}`,
    size: { width: frame.w * EMU_PER_POINT, height: frame.h * EMU_PER_POINT },
    transform: {
      scaleX: 1,
      scaleY: 1,
      translateX: frame.x * EMU_PER_POINT,
      translateY: frame.y * EMU_PER_POINT,
    },
  };
  const layout = { page: SLIDE, elements: [chart] };
  return { id, name, visibility, updatedAt, previewUrl: previewDataUrl || null, model: { spec: { layout } } };
}
