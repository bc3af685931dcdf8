type InnerPath<Value> = Value extends readonly (infer Line)[]
  ? Line extends object
    ? `${number}.${keyof Line & string}`
    : never
  : Value extends object
    ? keyof Value & string
    : never;

/**
 * The path of a value in a form: "city", "presentAddress.city" or "lineItems.3.price". The server's errors use the
 * same paths.
 */
export type FieldPath<Values> = {
  [Name in keyof Values & string]: Name | `${Name}.${InnerPath<NonNullable<Values[Name]>>}`;
}[keyof Values & string];

export type ValueAt<Values, Name> = Name extends keyof Values
  ? Values[Name]
  : Name extends `${infer First}.${infer Rest}`
    ? First extends keyof Values
      ? ValueAt<NonNullable<Values[First]>, Rest>
      : Values extends readonly (infer Line)[]
        ? ValueAt<Line, Rest>
        : never
    : never;

/** The paths of all values of one type. */
export type FieldPathOfType<Values, Kind, Name = FieldPath<Values>> = Name extends unknown
  ? ValueAt<Values, Name> extends Kind
    ? Name
    : never
  : never;

export const valueAt = (values: unknown, path: string): unknown =>
  path.split(".").reduce((part, key) => (part as Record<string, unknown> | null | undefined)?.[key], values);

/** Returns a copy in which the value at this path is replaced. */
export function replaceValueAt(values: unknown, path: string, value: unknown): unknown {
  const [first, ...rest] = path.split(".");
  const inner = rest.length > 0 ? replaceValueAt(valueAt(values, first), rest.join("."), value) : value;
  return Array.isArray(values)
    ? values.with(Number(first), inner)
    : { ...(values as object), [first]: inner };
}
