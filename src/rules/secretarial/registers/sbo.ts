import { addDays, isDate } from "@/rules/secretarial/common/dates";
import { ml } from "@/rules/secretarial/common/masterLists";
import type { RegisterDef } from "@/rules/secretarial/common/model";
import { joinNonEmpty, str } from "@/rules/secretarial/common/textAndNumbers";

/** Significant beneficial owners (SBO): people who hold a large part of the company indirectly, through others. */
export const SBO: RegisterDef = {
  key: "sbo",
  fields: [
    { k: "particulars", l: "Particulars", t: "select", o: ml("sbo_particulars"), col: true },
    { k: "date", l: "Date of event", t: "date", col: true },
    { k: "sboName", l: "Name of SBO", t: "text", col: true },
    { k: "ben1Date", l: "BEN-1 declaration received on", t: "date" },
    { k: "ben2", l: "BEN-2 filed on", t: "date" },
  ],
  docs: [
    { k: "ben1", l: "BEN-1 declaration" },
    { k: "ben2", l: "BEN-2 form and challan" },
  ],
  due: [
    {
      f: "BEN-2",
      // The 30 days start when the company receives the owner's declaration. Until then, the date of the event counts.
      date({ ben1Date, date }) {
        const from = str(ben1Date) || str(date);
        return isDate(from) ? addDays(from, 30) : undefined;
      },
      done: "ben2",
    },
  ],
  sort: "date",
  describe: ({ particulars, sboName }) => joinNonEmpty(particulars, sboName),
};
