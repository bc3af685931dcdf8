import type { Shape } from "@/contract/fields";
import { type RecordOf, type TableName, tableOf } from "./tables";

/**
 * A record as it is kept: fields without a value are left out, or hold null where the shape wants them to. What came in
 * past the compiler is left out as well.
 */
export function kept<N extends TableName>(table: N, record: object): RecordOf<N> {
  const { fields, isAsShown } = tableOf(table);
  const entries = Object.entries(record).flatMap(([name, value]) => {
    if (isAsShown && !(name in fields)) return [];
    const isBlank = value === null || value === "";
    const held = isBlank && fields[name] ? blankFor(fields[name], value) : value;
    return held === undefined ? [] : [[name, held]];
  });
  return Object.fromEntries(entries) as RecordOf<N>;
}

function blankFor(field: Shape, value: unknown): unknown {
  if (field.safeParse(undefined).success) return undefined;
  return field.safeParse(null).success ? null : value;
}
