// Puts the objects of each group of a slide into a group of the file, groups within groups too. A group's children
// keep their places: it measures them in the slide's own units.
import type { ObjectGroup, SlideSheet } from "./exportRecords";

interface SlideObject {
  xml: string;
  group?: ObjectGroup;
  box: Box;
}

interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

const OBJECTS = /<p:(sp|pic|cxnSp|graphicFrame)>.*?<\/p:\1>/gs;

export function groupObjects(xml: string, sheet: SlideSheet): string {
  if (sheet.groups.size === 0) return xml;
  const matches = [...xml.matchAll(OBJECTS)];
  const last = matches.at(-1);
  if (!last) return xml;
  const objects = matches.map(([object]) => readObject(object, sheet.groups));
  const end = last.index + last[0].length;
  return xml.slice(0, matches[0].index) + nest(objects, sheet) + xml.slice(end);
}

function readObject(xml: string, groups: SlideSheet["groups"]): SlideObject {
  const name = / name="([^"]*)"/.exec(xml)?.[1] ?? "";
  // PowerPoint groups neither tables nor placeholders.
  const isFree = xml.startsWith("<p:graphicFrame>") || xml.includes("<p:ph ");
  return { xml, group: isFree ? undefined : groups.get(name), box: objectBox(xml) };
}

/** The area that an object covers, including its rotation. */
function objectBox(xml: string): Box {
  const number = (pattern: RegExp) => Number(pattern.exec(xml)?.[1] ?? 0);
  const [x, y] = [number(/<a:off x="(-?\d+)"/), number(/<a:off [^>]*y="(-?\d+)"/)];
  const [w, h] = [number(/<a:ext cx="(\d+)"/), number(/<a:ext [^>]*cy="(\d+)"/)];
  const angle = (number(/<a:xfrm[^>]* rot="(-?\d+)"/) / 60_000) * (Math.PI / 180);
  const [cos, sin] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
  const [across, down] = [(w * cos + h * sin) / 2, (w * sin + h * cos) / 2];
  const [middle, centre] = [x + w / 2, y + h / 2];
  return { left: middle - across, right: middle + across, top: centre - down, bottom: centre + down };
}

/** The objects in their order. */
function nest(objects: readonly SlideObject[], sheet: SlideSheet): string {
  let xml = "";
  for (let start = 0; start < objects.length; ) {
    const { group } = objects[start];
    const end = group === undefined ? start + 1 : groupEnd(objects, start, group);
    const members = objects.slice(start, end);
    xml += members.length > 1 && group !== undefined ? groupXml(members, group, sheet) : members[0].xml;
    start = end;
  }
  return xml;
}

/**
 * A group may have others in it. Where something else lies between its objects, they can't be in one group of the
 * file without changing what covers what: then it ends there.
 */
function groupEnd(objects: readonly SlideObject[], start: number, group: ObjectGroup): number {
  const isOf =
    ({ id }: ObjectGroup) =>
    (object: SlideObject) =>
      object.group?.id === id;
  const last = objects.findLastIndex(isOf(group));
  const isInside = ({ group: inner }: SlideObject) =>
    inner !== undefined &&
    objects.findIndex(isOf(inner)) >= start &&
    objects.findLastIndex(isOf(inner)) <= last;
  if (objects.slice(start, last + 1).every(isInside)) return last + 1;
  const next = objects.findIndex((object, i) => i > start && object.group?.id !== group.id);
  return next < 0 ? objects.length : next;
}

function groupXml(members: readonly SlideObject[], group: ObjectGroup, sheet: SlideSheet): string {
  const children = nest(
    members.map((member) => (member.group?.id === group.id ? { ...member, group: undefined } : member)),
    sheet,
  );
  const boxes = members.map(({ box }) => box);
  const x = Math.round(Math.min(...boxes.map(({ left }) => left)));
  const y = Math.round(Math.min(...boxes.map(({ top }) => top)));
  const cx = Math.round(Math.max(...boxes.map(({ right }) => right))) - x;
  const cy = Math.round(Math.max(...boxes.map(({ bottom }) => bottom))) - y;
  const frame = `<a:off x="${x}" y="${y}"/><a:ext cx="${cx}" cy="${cy}"/><a:chOff x="${x}" y="${y}"/><a:chExt cx="${cx}" cy="${cy}"/>`;
  const key = `pvgroup-${sheet.names.size}`;
  sheet.names.set(key, group.name ?? "Group");
  const properties = `<p:nvGrpSpPr><p:cNvPr id="0" name="${key}"/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr>`;
  return `<p:grpSp>${properties}<p:grpSpPr><a:xfrm>${frame}</a:xfrm></p:grpSpPr>${children}</p:grpSp>`;
}
