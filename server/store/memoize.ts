/** Also freezes all objects within the value, so that it can be shared safely. */
export function deepFreeze<T>(value: T): T {
  if (typeof value !== "object" || value === null || Object.isFrozen(value)) return value;
  for (const part of Object.values(value)) deepFreeze(part);
  return Object.freeze(value);
}

/**
 * Caches the result for each record, as long as the record and the other arguments are the same objects. `compute` must
 * use nothing else, such as the current time, because the cached result would become outdated.
 */
export function memoize<R extends object, Args extends readonly unknown[], Result extends object>(
  compute: (record: R, ...args: Args) => Result,
): (record: R, ...args: Args) => Result {
  const cache = new WeakMap<R, { args: Args; result: Result }>();
  return (record, ...args) => {
    const cached = cache.get(record);
    const isSame = cached?.args.length === args.length;
    if (isSame && cached.args.every((value, index) => value === args[index])) return cached.result;
    const result = deepFreeze(compute(deepFreeze(record), ...args));
    cache.set(record, { args, result });
    return result;
  };
}
