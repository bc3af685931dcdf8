/** The same value, with all that is in it, safe from changes: it may be shared. */
export function frozen<T>(value: T): T {
  if (typeof value !== "object" || value === null || Object.isFrozen(value)) return value;
  for (const held of Object.values(value)) frozen(held);
  return Object.freeze(value);
}

/**
 * Makes the same object of the same record and what is joined to it, as long as both stay as they are. What it makes must
 * follow from these alone: asked of the firm or the clock meanwhile, it would be old one day.
 */
export function remembering<R extends object, Joined extends readonly unknown[], Made extends object>(
  make: (record: R, ...joined: Joined) => Made,
): (record: R, ...joined: Joined) => Made {
  const known = new WeakMap<R, { joined: Joined; made: Made }>();
  return (record, ...joined) => {
    const last = known.get(record);
    const isSame = last?.joined.length === joined.length;
    if (isSame && last.joined.every((value, index) => value === joined[index])) return last.made;
    const made = frozen(make(frozen(record), ...joined));
    known.set(record, { joined, made });
    return made;
  };
}
