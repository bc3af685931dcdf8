import type { RulesContext } from "./model";

/** Works something out once for each state of the book: the checks of thousands of entries ask for the same. */
export function memoizeByContext<T>(workOut: (ctx: RulesContext) => T): (ctx: RulesContext) => T {
  const known = new WeakMap<RulesContext, { value: T }>();
  return (ctx) => {
    let found = known.get(ctx);
    if (!found) {
      found = { value: workOut(ctx) };
      known.set(ctx, found);
    }
    return found.value;
  };
}

/** The same for what depends on a day, too. */
export function memoizeByContextAndDay<T>(
  workOut: (ctx: RulesContext, day: string) => T,
): (ctx: RulesContext, day?: string) => T {
  const daysOf = memoizeByContext(() => new Map<string, T>());
  return (ctx, day = "") => {
    const days = daysOf(ctx);
    let value = days.get(day);
    if (value === undefined) {
      value = workOut(ctx, day);
      days.set(day, value);
    }
    return value;
  };
}

/** The book as it would be without one of its entries; a new entry isn't in it yet. */
export const withoutEntry = (ctx: RulesContext, id: string | undefined): RulesContext =>
  id === undefined
    ? ctx
    : { ...ctx, all: (register) => ctx.all(register).filter((entry) => entry.id !== id) };
