/** A record as it is kept: without the fields that have no value, or lost it when an update emptied them. */
export function withoutBlanks<Fields extends object>(fields: Fields) {
  const kept = Object.entries(fields).filter(([, value]) => value !== "" && value !== null);
  return Object.fromEntries(kept) as { [K in keyof Fields]: Exclude<Fields[K], null> };
}
