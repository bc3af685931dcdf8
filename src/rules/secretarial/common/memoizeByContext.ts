import type { RulesContext } from "./model";

/** Caches the result for each context, because the checks of thousands of entries need the same one. */
export function memoizeByContext<T>(compute: (ctx: RulesContext) => T): (ctx: RulesContext) => T {
  const cache = new WeakMap<RulesContext, { value: T }>();
  return (ctx) => {
    let cached = cache.get(ctx);
    if (!cached) {
      cached = { value: compute(ctx) };
      cache.set(ctx, cached);
    }
    return cached.value;
  };
}

/** Caches the result for each context and day. Without a day, `compute` gets an empty text. */
export function memoizeByContextAndDay<T>(
  compute: (ctx: RulesContext, day: string) => T,
): (ctx: RulesContext, day?: string) => T {
  const cachedDays = memoizeByContext(() => new Map<string, T>());
  return (ctx, day = "") => {
    const days = cachedDays(ctx);
    let value = days.get(day);
    if (value === undefined) {
      value = compute(ctx, day);
      days.set(day, value);
    }
    return value;
  };
}

/** Returns the company's registers without one entry. A new entry has no id, and isn't in the registers yet. */
export const withoutEntry = (ctx: RulesContext, id: string | undefined): RulesContext =>
  id === undefined
    ? ctx
    : { ...ctx, all: (register) => ctx.all(register).filter((entry) => entry.id !== id) };
