import type { RegisterDef, RegisterEntry } from "@/rules/secretarial/common/model";
import { incorporationDate } from "./incorporationDate";

const amend = ({ event }: RegisterEntry) => event === "Amendment";

/** The articles of association: the company's internal rules, and each amendment of them. */
export const AOA: RegisterDef = {
  key: "aoa",
  fields: [
    { k: "event", l: "Event", t: "select", o: ["Incorporation", "Amendment"], col: true },
    { k: "date", l: "Effective date", t: "date", col: true },
    { k: "resDate", l: "Date of special resolution", t: "date", when: amend },
    { k: "reason", l: "Reason for amendment", t: "textarea", wide: true, when: amend, col: true },
    { k: "mgt14", l: "MGT-14 filed on", t: "date", when: amend },
  ],
  docs: [
    { k: "doc", l: "AoA (as incorporated / amended)" },
    { k: "support", l: "Supporting documents and forms filed", when: amend },
  ],
  due: [{ f: "MGT-14", from: "resDate", days: 30, done: "mgt14", when: amend }],
  sort: "date",
  autofill: incorporationDate,
};
