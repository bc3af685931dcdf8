import type { RegisterDef } from "@/rules/secretarial/common/model";
import { str } from "@/rules/secretarial/common/textAndNumbers";

/** Filings that belong to no other register. */
export const OTHER: RegisterDef = {
  key: "other",
  fields: [
    { k: "date", l: "Date of event", t: "date", col: true },
    { k: "particulars", l: "Particulars", t: "textarea", wide: true, col: true },
    { k: "form", l: "Form", t: "text", mono: true, col: true },
    { k: "filedDate", l: "Filed on", t: "date", col: true },
  ],
  docs: [
    { k: "docs", l: "Documents" },
    { k: "forms", l: "Forms filed and challans" },
  ],
  sort: "date",
  describe: ({ particulars }) => str(particulars),
};
