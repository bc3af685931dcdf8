import type { RulesContext } from "@/rules/secretarial/common/model";
import { inr, removeFloatError } from "@/rules/secretarial/common/textAndNumbers";
import { type AuthCapLine, authCapAt, totalAuthCap } from "@/rules/secretarial/shares/authorisedCapital";
import { capTable, countIssued } from "@/rules/secretarial/shares/capTable";
import type { MemberRegister } from "@/rules/secretarial/shares/members";
import { B, type DocBlock, E, longD, P, type TableBlock, upper } from "./blocks";
import type { DraftValues } from "./drafts";
import { signBlocks } from "./signing";

/** The widths of the columns in per cent. The columns with classes of securities share `CLASSES_WIDTH`. */
const COLUMN_WIDTHS: Record<string, number> = {
  Folio: 6,
  "Name of holder": 18,
  Total: 8,
  Holding: 7,
  "Form of holding": 13,
  "Demat a/c": 13,
};
const CLASSES_WIDTH = 35;

function holdersTable(ctx: RulesContext, asOf: string): TableBlock {
  const { columns, holders } = capTable(ctx, asOf);
  const isClass = ({ group, header }: (typeof columns)[number]) => !!group || !(header in COLUMN_WIDTHS);
  const classWidth = Math.max(CLASSES_WIDTH / columns.filter(isClass).length, 6);
  return {
    kind: "table",
    cols: columns.map((column) => ({
      h: column.group ? `${column.group}: ${column.header}` : column.header,
      w: isClass(column) ? classWidth : COLUMN_WIDTHS[column.header],
      a: column.numeric ? "r" : undefined,
    })),
    rows: holders.map((holder) => columns.map(({ cell }) => cell(holder))),
    foot: columns.map(({ total }) => total),
  };
}

const formatNumber = (value: number) => (value ? inr(value) : "—");

function authorisedTable(lines: readonly AuthCapLine[], register: MemberRegister): TableBlock {
  return {
    kind: "table",
    cols: [
      { h: "Type of securities", w: 22 },
      { h: "Class", w: 12 },
      { h: "Face value (₹)", w: 12, a: "r" },
      { h: "Authorised number", w: 16, a: "r" },
      { h: "Authorised amount (₹)", w: 18, a: "r" },
      { h: "Issued", w: 10, a: "r" },
      { h: "Unissued", w: 10, a: "r" },
    ],
    rows: lines.map((line) => {
      const { t, c, f, q } = line;
      const issued = countIssued(line, lines, register);
      const unissued = q ? inr(removeFloatError(q - issued)) : "—";
      return [
        t || "—",
        c || "—",
        formatNumber(f),
        formatNumber(q),
        formatNumber(removeFloatError(q * f)),
        inr(issued),
        unissued,
      ];
    }),
    foot: ["Total", "", "", "", inr(totalAuthCap(lines)), "", ""],
  };
}

/** Creates the cap table as a signed document. `companyName` is the name on the letterhead. */
export function capBlocks(
  ctx: RulesContext,
  asOf: string,
  signer: DraftValues,
  companyName: string,
): DocBlock[] {
  const name = upper(companyName || ctx.company.name);
  const { cap, lines } = authCapAt(ctx, asOf);
  const { register } = capTable(ctx, asOf);
  const title = `CAP TABLE OF ${name} AS ON ${upper(longD(asOf))}`;
  const capital = `Authorised capital: Rs. ${formatNumber(cap)}      Paid-up capital: Rs. ${inr(register.paidUp)}`;
  return [
    P([[title, { b: true, u: true }]], { align: "center" }),
    E(),
    P([[capital]], { align: "center" }),
    E(),
    holdersTable(ctx, asOf),
    E(),
    ...(lines.length
      ? [P([["Authorised capital", B]], { align: "left" }), authorisedTable(lines, register), E()]
      : []),
    E(),
    ...signBlocks(signer, name),
  ];
}
