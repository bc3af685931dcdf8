import { inr, removeFloatError } from "@/rules/secretarial/common/textAndNumbers";
import { type AuthCapLine, totalAuthCap } from "@/rules/secretarial/shares/authorisedCapital";
import { dash } from "./PageSection";
import { type SimpleColumn, SimpleTable } from "./SimpleTable";

interface AuthCapTableProps {
  lines: readonly AuthCapLine[];
  /**
   * Returns the number of issued securities for a line. Without it, the table has no columns about issued securities.
   */
  issuedOf?: (line: AuthCapLine) => number;
}

const numberOrDash = (value: number) => dash(value && inr(value));

/** The authorised capital by type, class and face value of the securities. */
export function AuthCapTable({ lines, issuedOf }: AuthCapTableProps) {
  const columns: SimpleColumn<AuthCapLine>[] = [
    { header: "Type of securities", cell: ({ t }) => dash(t), total: "Total" },
    { header: "Class", cell: ({ c }) => dash(c) },
    { header: "Face value (₹)", numeric: true, cell: ({ f }) => numberOrDash(f) },
    { header: "Authorised number", numeric: true, cell: ({ q }) => numberOrDash(q) },
    {
      header: "Authorised amount (₹)",
      numeric: true,
      cell: ({ q, f }) => numberOrDash(removeFloatError(q * f)),
      total: inr(totalAuthCap(lines)),
    },
  ];
  if (issuedOf) {
    columns.push(
      { header: "Issued", numeric: true, cell: (line) => inr(issuedOf(line)) },
      {
        header: "Unissued",
        numeric: true,
        cell: (line) => dash(line.q && inr(removeFloatError(line.q - issuedOf(line)))),
      },
    );
  }
  return <SimpleTable label="Authorised capital" columns={columns} rows={lines} />;
}
