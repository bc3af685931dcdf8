import { checksFor, docStats, rowStatus } from "@/rules/secretarial/common/evaluation";
import type { RegisterDef, RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { str } from "@/rules/secretarial/common/textAndNumbers";

/**
 * The rows of a register's CSV file: all stored values, and the status of each entry. The first row has the headings.
 */
export function registerCsv(
  def: RegisterDef,
  rows: readonly RegisterEntry[],
  ctx: RulesContext,
  today: string,
) {
  return [
    [...def.fields.map(({ l }) => l), "Documents uploaded", "Documents required", "Status", "Checks"],
    ...rows.map((row) => {
      const files = ctx.filesFor?.(row.id) ?? {};
      const { have, total } = docStats(def, row, ctx, files);
      const checks = checksFor(def, row, ctx).filter(({ lv }) => lv !== "info");
      return [
        ...def.fields.map(({ k }) => str(row[k])),
        have,
        total,
        rowStatus(def, row, ctx, files, today).text,
        checks.map(({ m }) => m).join(" | "),
      ];
    }),
  ];
}
