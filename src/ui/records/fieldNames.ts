type InnerName<Held> = Held extends readonly (infer Line)[]
  ? Line extends object
    ? `${number}.${keyof Line & string}`
    : never
  : Held extends object
    ? keyof Held & string
    : never;

/** Names a value of a form, as refusals do: "city", "presentAddress.city", "lineItems.3.price". */
export type NameIn<Values> = {
  [Name in keyof Values & string]: Name | `${Name}.${InnerName<NonNullable<Values[Name]>>}`;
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

/** The names of all values of one kind. */
export type NameOf<Values, Kind, Name = NameIn<Values>> = Name extends unknown
  ? ValueAt<Values, Name> extends Kind
    ? Name
    : never
  : never;

export const valueAt = (values: unknown, name: string): unknown =>
  name.split(".").reduce((part, key) => (part as Record<string, unknown> | null | undefined)?.[key], values);

/** The same values with another one under this name. */
export function withValueAt(values: unknown, name: string, value: unknown): unknown {
  const [first, ...rest] = name.split(".");
  const inner = rest.length > 0 ? withValueAt(valueAt(values, first), rest.join("."), value) : value;
  return Array.isArray(values)
    ? values.with(Number(first), inner)
    : { ...(values as object), [first]: inner };
}
