import { stackExtent } from "../../kernel/values/stacks";
import { memoByRenderModel } from "./memoByModel";

/** The lowest and highest level of each stack, which are asked for many times while the plot is fitted. */
export const columnExtents = memoByRenderModel(({ table, spec, categories }) =>
  categories.map((_, index) => stackExtent(table, spec, index)),
);
