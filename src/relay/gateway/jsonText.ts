// Changes one member of a JSON object in its text. Everything else stays as its author wrote it: indentation, line
// ends, escapes and the spelling of numbers. Every text given here must be a valid JSON object.

const TOKEN = /"(?:[^"\\]|\\.)*"|[{}[\]:,]|[^\s"{}[\]:,]+/g;
const USUAL_GAP = "\n  ";

/** Offsets into the object's text. */
interface Member {
  name: string;
  start: number;
  nameEnd: number;
  valueStart: number;
  end: number;
}

/** The text of a member's value. */
export function memberText(object: string, name: string): string | undefined {
  const member = findMember(membersOf(object), name);
  return member && object.slice(member.valueStart, member.end);
}

/** The white space before each member; a line feed and two spaces for an empty object. */
export function memberGap(object: string): string {
  const last = membersOf(object).at(-1);
  return last ? object.slice(object.slice(0, last.start).trimEnd().length, last.start) : USUAL_GAP;
}

/**
 * A new member comes last, laid out like the one before it. `parentGap` is the `memberGap` of the object that
 * holds this one, from which a first member takes its indentation.
 */
export function withMember(object: string, name: string, value: string, parentGap?: string): string {
  const members = membersOf(object);
  const present = findMember(members, name);
  if (present) return splice(object, present.valueStart, present.end, value);
  const last = members.at(-1);
  if (last) {
    const colon = object.slice(last.nameEnd, last.valueStart);
    return splice(object, last.end, last.end, `,${memberGap(object)}${JSON.stringify(name)}${colon}${value}`);
  }
  const gap = parentGap === undefined ? USUAL_GAP : parentGap + parentGap.replace(/^\s*\n/, "");
  const inside = `${gap}${JSON.stringify(name)}: ${value}${parentGap ?? "\n"}`;
  return splice(object, object.indexOf("{") + 1, object.lastIndexOf("}"), inside);
}

/** Removes what `withMember` has added. If a name occurs twice, both are removed. */
export function withoutMember(object: string, name: string): string {
  const members = membersOf(object);
  const index = members.findIndex((member) => member.name === name);
  if (index < 0) return object;
  if (members.length === 1) return splice(object, object.indexOf("{") + 1, object.lastIndexOf("}"), "");
  const [from, to] =
    index > 0 ? [members[index - 1].end, members[index].end] : [members[0].start, members[1].start];
  return withoutMember(splice(object, from, to, ""), name);
}

/** If two members have the same name, the later one counts. */
function findMember(members: Member[], name: string): Member | undefined {
  return members.findLast((member) => member.name === name);
}

function membersOf(object: string): Member[] {
  const members: Member[] = [];
  let depth = 0;
  let previous = "";
  for (const { 0: token, index: start } of object.matchAll(TOKEN)) {
    const end = start + token.length;
    const current = members.at(-1);
    if (token === "}" || token === "]") depth--;
    if (depth === 1 && token[0] === '"' && previous !== ":")
      members.push({ name: JSON.parse(token), start, nameEnd: end, valueStart: end, end });
    else if (depth === 1 && current && token !== "," && token !== ":") {
      if (previous === ":") current.valueStart = start;
      current.end = end;
    }
    if (token === "{" || token === "[") depth++;
    previous = token;
  }
  return members;
}

function splice(text: string, from: number, to: number, replacement: string): string {
  return text.slice(0, from) + replacement + text.slice(to);
}
