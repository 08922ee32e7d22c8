import type { Random } from "../../gallery/sweep/random";

/** What came of a case for one of the kinds that are counted. */
export interface Finding {
  /** Such as "German tables": the line of the report in which it is counted. */
  kind: string;
  /** What was invented and done, for people who look for the cause. */
  about: string;
  /** What came out in place of what was meant; empty or absent if all is right. */
  wrong?: string;
}

/** Invents a case, tries it and says what came out. Cases that people could read in two ways are left out. */
export type Judge = (random: Random, index: number) => Finding[] | Promise<Finding[]>;
