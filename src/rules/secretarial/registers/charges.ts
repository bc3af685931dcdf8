import { daysBetween, fmtD, isDate, today } from "@/rules/secretarial/common/dates";
import { counter } from "@/rules/secretarial/common/findings";
import { ml } from "@/rules/secretarial/common/masterLists";
import type { RegisterDef, RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { joinNonEmpty, num, sortByText, str } from "@/rules/secretarial/common/textAndNumbers";

/** A charge that secures debentures. It needs the form CHG-9 instead of CHG-1. */
const CH_DEB = "Secured debentures (CHG-9)";
const hasEvent = (event: string) => (entry: RegisterEntry) => entry.event === event;
/**
 * Whether an entry creates or modifies a charge. "Satisfaction" means that the debt was repaid and the charge ended.
 */
const chNotSat = ({ event }: RegisterEntry) => event !== "Satisfaction";
const chNormal = (entry: RegisterEntry) => chNotSat(entry) && entry.chargeKind !== CH_DEB;
const chDeb = (entry: RegisterEntry) => chNotSat(entry) && entry.chargeKind === CH_DEB;

/** The keys of the values that a modification can change. */
const CHANGEABLE_KEYS = ["holder", "nature", "amount", "assets", "chargeKind"];

/** One charge: the values of its creation, updated by later modifications. */
interface ChargeState extends RegisterEntry {
  /**
   * The dates of the creation, of the latest modification, and of the satisfaction, which is empty for an open charge.
   */
  created: string;
  modified: string;
  satisfied: string;
}

/** Returns all charges, in the order of their creation. Entries with a future date count as well. */
export function chargesNow(ctx: RulesContext): ChargeState[] {
  const charges = new Map<string, ChargeState>();
  for (const entry of sortByText(ctx.all("charges"), ({ date }) => str(date))) {
    const id = str(entry.chargeId);
    if (!id) continue;
    const date = str(entry.date);
    const charge = charges.get(id);
    if (entry.event === "Creation") {
      charges.set(id, { ...entry, chargeId: id, created: date, modified: "", satisfied: "" });
    } else if (charge && entry.event === "Satisfaction") {
      charge.satisfied = date;
    } else if (charge) {
      charge.modified = date;
      for (const key of CHANGEABLE_KEYS) if (str(entry[key])) charge[key] = entry[key];
    }
  }
  return [...charges.values()];
}

/** Returns the total amount in rupees that open charges secure. */
export const openChargesTotal = (ctx: RulesContext): number =>
  chargesNow(ctx).reduce((total, { satisfied, amount }) => (satisfied ? total : total + num(amount)), 0);

const rupeeFormat = new Intl.NumberFormat("en-IN");

/**
 * Charges on the company's assets, such as a mortgage that secures a loan. Each creation, modification and satisfaction
 * of a charge is an entry.
 */
export const CHARGES: RegisterDef = {
  key: "charges",
  fields: [
    {
      k: "event",
      l: "Charge creation / modification / satisfaction",
      t: "select",
      o: ml("charge_events"),
      col: true,
    },
    { k: "date", l: "Date of creation / modification / satisfaction", t: "date", col: true },
    {
      k: "chargeId",
      l: "Charge ID",
      t: "text",
      mono: true,
      col: true,
      hint: "For a modification or satisfaction, enter the ID of the charge created earlier. Its details are filled in.",
      list: (_entry, ctx) =>
        [...new Set(ctx.all("charges").map(({ chargeId }) => str(chargeId)))].filter(Boolean),
    },
    { k: "holder", l: "Charge holder", t: "text", col: true },
    {
      k: "chargeKind",
      l: "Type of charge",
      t: "select",
      o: ml("charge_kinds"),
      when: chNotSat,
      col: true,
      hint: "CHG-1 for a normal charge; CHG-9 for a charge securing debentures.",
    },
    { k: "nature", l: "Nature of charge", t: "select", o: ml("charge_natures"), when: chNotSat, col: true },
    { k: "amount", l: "Amount secured (₹)", t: "money", when: chNotSat, col: true },
    { k: "assets", l: "Assets charged", t: "textarea", wide: true, when: chNotSat },
    {
      k: "modDetails",
      l: "Nature of modification",
      t: "textarea",
      wide: true,
      when: hasEvent("Modification"),
    },
    { k: "chg1", l: "CHG-1 filed on", t: "date", when: chNormal },
    { k: "chg9", l: "CHG-9 filed on", t: "date", when: chDeb },
    { k: "chg4", l: "CHG-4 filed on", t: "date", when: hasEvent("Satisfaction") },
  ],
  docs: [
    {
      k: "instrument",
      l: "Sanction letter / charge instrument",
      when: (entry) => chNotSat(entry) && entry.event !== "Modification",
    },
    { k: "modDeed", l: "Modification deed / supplemental instrument", when: hasEvent("Modification") },
    { k: "chg1", l: "CHG-1 form, challan and certificate", when: chNormal },
    { k: "chg9", l: "CHG-9 form, challan and certificate", when: chDeb },
    { k: "trustDeed", l: "Debenture trust deed", when: chDeb },
    { k: "noc", l: "Lender NOC / no-dues letter", when: hasEvent("Satisfaction") },
    { k: "chg4", l: "CHG-4 form and challan", when: hasEvent("Satisfaction") },
  ],
  due: [
    { f: "CHG-1", from: "date", days: 30, done: "chg1", when: chNormal },
    { f: "CHG-9", from: "date", days: 30, done: "chg9", when: chDeb },
    { f: "CHG-4", from: "date", days: 30, done: "chg4", when: hasEvent("Satisfaction") },
  ],
  sort: "date",
  describe({ event, holder, amount }) {
    const secured = num(amount);
    return joinNonEmpty(event, holder, secured ? `₹${rupeeFormat.format(secured)}` : "");
  },
  checks(entry, ctx) {
    const { out, bad, warn, info, before } = counter();
    const event = str(entry.event);
    if (!event) return out;
    const id = str(entry.chargeId);
    const { date } = entry;
    const others = id
      ? ctx.all("charges").filter((other) => str(other.chargeId) === id && other.id !== entry.id)
      : [];
    const creation = others.find(hasEvent("Creation"));

    if (id && event !== "Creation") {
      if (!creation) {
        bad(`No creation entry is recorded for charge ${id}.`);
      } else {
        const { date: created } = creation;
        before(
          created,
          date,
          `This ${event.toLowerCase()} is dated before the charge was created on ${fmtD(created)}.`,
          "bad",
        );
      }
      const satisfactions = others.filter(hasEvent("Satisfaction"));
      const earlier = satisfactions.find((other) => isDate(other.date) && isDate(date) && other.date < date);
      if (earlier) warn(`Charge ${id} was already satisfied on ${fmtD(earlier.date)}.`);
      if (event === "Satisfaction" && satisfactions.length) {
        warn(`A satisfaction entry already exists for charge ${id}.`);
      }
    }
    if (event === "Creation" && creation) warn(`Another creation entry exists with Charge ID ${id}.`);

    if (chNotSat(entry)) {
      const [form, filed] = chDeb(entry) ? ["CHG-9", entry.chg9] : ["CHG-1", entry.chg1];
      if (isDate(date) && !isDate(filed) && daysBetween(date, today()) > 300) {
        bad(
          `More than 300 days since the ${event === "Creation" ? "creation" : "modification"} without ${form}. Condonation of delay from the Regional Director is now needed.`,
        );
      }
      before(date, filed, `${form} is filed before the date of the event.`);
      if (!entry.chargeKind) {
        info(
          "Select the type of charge (normal charge or secured debentures) so the right form is tracked. CHG-1 is assumed until then.",
        );
      }
    } else {
      before(date, entry.chg4, "CHG-4 is filed before the date of satisfaction.");
    }
    return out;
  },
  autofill(draft, changedKey, { ctx, follow }) {
    const event = str(draft.event);
    const id = str(draft.chargeId);
    if ((changedKey !== "chargeId" && changedKey !== "event") || !event || event === "Creation") return;
    const charge = chargesNow(ctx).find(({ chargeId }) => chargeId === id);
    for (const key of event === "Modification" ? CHANGEABLE_KEYS : ["holder"]) follow(key, charge?.[key]);
  },
};
