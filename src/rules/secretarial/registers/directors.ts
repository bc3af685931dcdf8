import { meetings, yes } from "@/rules/secretarial/common/context";
import { fmtD, isDate } from "@/rules/secretarial/common/dates";
import { counter } from "@/rules/secretarial/common/findings";
import { ml } from "@/rules/secretarial/common/masterLists";
import type {
  AutofillHelpers,
  RegisterCheck,
  RegisterDef,
  RegisterEntry,
  RulesContext,
} from "@/rules/secretarial/common/model";
import { joinNonEmpty, norm, str } from "@/rules/secretarial/common/textAndNumbers";
import { DIR_INC, directorsNow, dirKey, isAppt, isCease } from "./directorsNow";

/** Whether directors can report the event to the Registrar themselves, with the form DIR-11. */
const dir11Ev = ({ event }: RegisterEntry) =>
  ["Resignation", "Retirement / end of term", "Cessation (other)"].includes(str(event));
const isDir11Filed = (entry: RegisterEntry) => dir11Ev(entry) && entry.dir11 === "Yes";
/** Whether the company must report the event to the Registrar, with the form DIR-12. */
const dir12On = yes("dir12Req");
const isAfterIncorporation = ({ event }: RegisterEntry) => event !== DIR_INC;

/**
 * Returns the date of the AGM at which the term of an additional director ends: the board appoints them only until the
 * next AGM. Returns "" if a later event is recorded, such as the regularisation by that AGM.
 */
function additionalDirectorTermEnd(
  entry: RegisterEntry,
  others: readonly RegisterEntry[],
  ctx: RulesContext,
): string {
  const { event, designation, date } = entry;
  if (event !== "Appointment" || designation !== "Additional Director" || !isDate(date)) return "";
  const hasLaterEvent = others.some(
    (other) => dirKey(other) === dirKey(entry) && str(other.date) > date && !isAppt(other.event),
  );
  const agmDates = meetings(ctx, "AGM").map((agm) => agm.date);
  const nextAgmDate = agmDates
    .filter(isDate)
    .filter((agm) => agm > date)
    .sort()[0];
  return hasLaterEvent || !nextAgmDate ? "" : nextAgmDate;
}

function directorChecks(entry: RegisterEntry, ctx: RulesContext): RegisterCheck[] {
  const { out, bad, warn, info, before } = counter();
  const { event, date, dir12, dir12Req, dir11, dir11Date } = entry;
  const { incDate } = ctx.company;
  const name = str(entry.name);
  const others = ctx.all("directors").filter(({ id }) => id !== entry.id);

  const hasEarlierAppointment = () =>
    others.some(
      (other) =>
        isAppt(other.event) && dirKey(other) === dirKey(entry) && !(isDate(date) && str(other.date) > date),
    );
  if (str(event) && !isAppt(event) && name && !hasEarlierAppointment()) {
    bad(`No earlier appointment is recorded for ${name}.`);
  }
  if (event === DIR_INC && !isDate(incDate)) {
    info("Enter the date of incorporation in the company profile to check this entry.");
  } else if (event === DIR_INC && isDate(date) && date !== incDate) {
    warn(
      `Directors at the time of incorporation are appointed on the date of incorporation, ${fmtD(incDate)}.`,
    );
  }
  if (str(event) && !dir12Req) info("Say whether filing DIR-12 is mandatory for this event.");
  if (dir12On(entry)) before(date, dir12, "DIR-12 is filed before the date of the event.");
  if (dir12Req === "No" && isDate(dir12)) {
    warn("A DIR-12 date is recorded although filing is marked as not mandatory.");
  }
  if (dir11Ev(entry) && !dir11) info("Say whether Form DIR-11 has been filed.");
  if (isDir11Filed(entry) && !isDate(dir11Date)) info("Enter the date DIR-11 was filed.");
  if (isDir11Filed(entry) && event === "Resignation") {
    before(date, dir11Date, "DIR-11 is filed before the date of resignation.");
  }
  const termEnd = additionalDirectorTermEnd(entry, others, ctx);
  if (termEnd) {
    warn(
      `Additional director's term ends at the AGM on ${fmtD(termEnd)}. Record regularisation or cessation.`,
    );
  }
  return out;
}

/** Returns the default answer to "Is filing DIR-12 mandatory?". It is empty if the event alone doesn't decide it. */
function defaultDir12Answer(event: string, date: unknown, incDate: unknown): string {
  if (event === DIR_INC || (event === "Appointment" && isDate(incDate) && date === incDate)) return "No";
  const eventsWithDir12 = ["Appointment", "Regularisation of additional director", "Change in designation"];
  return eventsWithDir12.includes(event) || isCease(event) ? "Yes" : "";
}

function fillDateAndDir12(
  draft: RegisterEntry,
  changedKey: string,
  { ctx, put, clear, follow }: AutofillHelpers,
) {
  const event = str(draft.event);
  if (changedKey !== "event" && changedKey !== "date") return;
  const { incDate } = ctx.company;
  const answer = defaultDir12Answer(event, draft.date, incDate);
  if (event === DIR_INC) {
    if (isDate(incDate)) put("date", incDate);
  } else if (changedKey === "event" && draft.date === incDate) {
    clear("date");
  }
  follow("dir12Req", answer);
}

/** Directors and key managerial personnel (KMP). Each event of a person's office is an entry, such as a resignation. */
export const DIRECTORS: RegisterDef = {
  key: "directors",
  fields: [
    { k: "date", l: "Date of event", t: "date", col: true },
    { k: "event", l: "Type of event", t: "select", o: ml("director_events"), col: true },
    {
      k: "name",
      l: "Name",
      t: "text",
      col: true,
      list: (_entry, ctx) => [...new Set(directorsNow(ctx).map(({ name }) => str(name)))],
    },
    { k: "salutation", l: "Title", t: "select", o: ml("salutations") },
    {
      k: "din",
      l: "DIN / PAN / Membership No.",
      t: "text",
      mono: true,
      hint: "DIN for a director; membership number for a Company Secretary.",
    },
    {
      k: "address",
      l: "Residential address",
      t: "textarea",
      wide: true,
      hint: "Used to fill in the Resolutions drafts.",
    },
    { k: "email", l: "Email ID", t: "text" },
    { k: "mobile", l: "Mobile number", t: "text", mono: true },
    { k: "designation", l: "Designation", t: "select", o: ml("designations"), col: true },
    { k: "cat1", l: "Category", t: "select", o: ml("director_categories") },
    { k: "cat2", l: "Executive status", t: "select", o: ml("executive_statuses") },
    {
      k: "dir12Req",
      l: "Is filing DIR-12 mandatory?",
      t: "yesno",
      hint: "Usually Yes for appointment, change in designation and cessation. Not needed for directors named in the articles at incorporation.",
    },
    { k: "dir12", l: "DIR-12 filed on", t: "date", when: dir12On },
    {
      k: "dir11",
      l: "Is Form DIR-11 filed?",
      t: "yesno",
      when: dir11Ev,
      hint: "DIR-11 is the resignation intimation a director files with the Registrar.",
    },
    { k: "dir11Date", l: "DIR-11 filed on", t: "date", when: isDir11Filed },
  ],
  docs: [
    { k: "consent", l: "DIR-2 consent / DIR-8 / resignation letter", when: isAfterIncorporation },
    { k: "board", l: "Board / shareholder resolution", when: isAfterIncorporation },
    { k: "dir12", l: "DIR-12 form and challan", when: dir12On },
    { k: "dir11f", l: "DIR-11 form and challan", when: isDir11Filed },
  ],
  due: [{ f: "DIR-12", from: "date", days: 30, done: "dir12", when: dir12On }],
  sort: "date",
  checks: directorChecks,
  describe: ({ event, name }) => joinNonEmpty(event, name),
  autofill(draft, changedKey, helpers) {
    const { ctx, put } = helpers;
    const event = str(draft.event);
    if (changedKey === "name" && str(draft.name) && event && !isAppt(event)) {
      const directors = directorsNow(ctx);
      const director = directors.find(({ name }) => norm(name) === norm(draft.name));
      // The office of the person with this DIN ends, so another person's number is removed even if it was typed.
      const dinOwner = directors.find(({ din }) => str(din) && str(din) === str(draft.din));
      if (director && dinOwner && norm(dinOwner.name) !== norm(director.name)) draft.din = "";
      const keys = isCease(event) ? ["din", "designation", "cat1", "cat2"] : ["din"];
      for (const key of keys) put(key, director?.[key]);
    }
    fillDateAndDir12(draft, changedKey, helpers);
  },
};
