/*
 * Stores each chart as two files under one id, a JSON model and a PNG, and serves both by address.
 * Creating and replacing share `writeChart`, which checks the upload before it writes anything.
 * Both take the owner from the caller's claims, and a replacement first compares it with the owner
 * kept in the model file. The two GET routes ask for no claims.
 */
import { randomBytes } from "node:crypto";
import { join } from "node:path";
import { z } from "zod";
import type { Claims } from "./accounts";
import { readWhole, writeWhole } from "./files";
import { type Call, LARGE_BODY_BYTES, Refusal, type Route } from "./http";

const uploadSchema = z.object({
  model: z.object({ table: z.unknown(), spec: z.unknown() }),
  pngBase64: z.string(),
});
const PNG_SIGNATURE = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10]);
/** Anyone with the link may see a hosted chart, from any page. */
const FOR_EVERYONE = { "Access-Control-Allow-Origin": "*" };

/** Charts that web pages show by their address: a model and its picture, changed by their owner alone. */
export function chartRoutes(folder: string, caller: (call: Call) => Claims): Route[] {
  const modelFile = (id: string) => join(folder, `${id}.json`);
  const pictureFile = (id: string) => join(folder, `${id}.png`);

  async function readChart(id: string) {
    const stored = await readWhole(modelFile(id));
    if (!stored) throw new Refusal(404, "This chart doesn't exist.");
    return JSON.parse(stored.toString("utf8")) as { owner: string; model: unknown; updatedAt: string };
  }

  async function writeChart(id: string, owner: string, body: unknown) {
    const upload = uploadSchema.safeParse(body);
    if (!upload.success) throw new Refusal(400, "A hosted chart needs its model and its picture.");
    // Node skips characters that aren't base64 instead of throwing, so malformed text is left to
    // the signature check below. Fewer than eight bytes fail it too.
    const picture = Buffer.from(upload.data.pngBase64, "base64");
    if (!picture.subarray(0, 8).equals(PNG_SIGNATURE))
      throw new Refusal(400, "The chart's picture isn't a PNG.");
    const updatedAt = new Date().toISOString();
    // The picture goes first: `readChart` finds a chart by its model file, so a new chart whose
    // picture couldn't be written doesn't exist for it.
    await writeWhole(pictureFile(id), picture);
    await writeWhole(modelFile(id), JSON.stringify({ owner, model: upload.data.model, updatedAt }));
    return { id, updatedAt };
  }

  return [
    [
      "POST",
      /^\/api\/charts$/,
      async (call) => {
        const { sub } = caller(call);
        // Twelve bytes give 24 hex digits, the exact length in the other routes' patterns. Another
        // size here would make charts that those routes can't match.
        const id = randomBytes(12).toString("hex");
        return { status: 201, body: await writeChart(id, sub, await call.json(LARGE_BODY_BYTES)) };
      },
    ],
    [
      "PUT",
      /^\/api\/charts\/([0-9a-f]{24})$/,
      async (call) => {
        const { sub } = caller(call);
        const [id = ""] = call.path;
        // An unknown id ends in the 404 of `readChart`, so a PUT can't create a chart. The owner
        // is compared before the large body is read.
        if ((await readChart(id)).owner !== sub)
          throw new Refusal(403, "This chart belongs to another account.");
        return { body: await writeChart(id, sub, await call.json(LARGE_BODY_BYTES)) };
      },
    ],
    [
      "GET",
      /^\/api\/charts\/([0-9a-f]{24})$/,
      async ({ path: [id = ""] }) => {
        // `owner` is left out because this answer goes to everyone.
        const { model, updatedAt } = await readChart(id);
        return { headers: FOR_EVERYONE, body: { id, model, updatedAt } };
      },
    ],
    [
      "GET",
      /^\/api\/charts\/([0-9a-f]{24})\.png$/,
      async ({ path: [id = ""] }) => {
        const picture = await readWhole(pictureFile(id));
        if (!picture) throw new Refusal(404, "This chart doesn't exist.");
        return {
          headers: {
            ...FOR_EVERYONE,
            "Cross-Origin-Resource-Policy": "cross-origin",
            "Cache-Control": "no-cache",
            "Content-Type": "image/png",
          },
          body: picture,
        };
      },
    ],
  ];
}
