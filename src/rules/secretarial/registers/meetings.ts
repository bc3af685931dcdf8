import { isOpcCtx } from "@/rules/secretarial/common/context";
import { daysBetween, firstFyEnd, fmtD, isDate, meetFy } from "@/rules/secretarial/common/dates";
import { counter } from "@/rules/secretarial/common/findings";
import { ml, SECRETARIAL_MASTER_LISTS } from "@/rules/secretarial/common/masterLists";
import type {
  RegisterCheck,
  RegisterDef,
  RegisterEntry,
  RulesContext,
} from "@/rules/secretarial/common/model";
import { joinNonEmpty, str } from "@/rules/secretarial/common/textAndNumbers";
import {
  agmExtChecks,
  agmExtFields,
  agmInfo,
  agmPeriodText,
  isExtensionClaimed,
} from "@/rules/secretarial/meetings/agm";
import {
  isCircularResolution,
  nextBoardAfter,
  pendingCirc,
} from "@/rules/secretarial/meetings/circularResolutions";
import { duplicateSerialCheck, nextSerial } from "@/rules/secretarial/meetings/serialNumbers";

export const MEETING_TYPES = SECRETARIAL_MASTER_LISTS.meeting_types.defaults;

const isMeeting = (entry: RegisterEntry) => !isCircularResolution(entry);
/** Whether the rules for AGMs apply to an entry. A One Person Company (OPC) needs no AGM. */
const isAgm = (entry: RegisterEntry, ctx: RulesContext) => entry.type === "AGM" && !isOpcCtx(ctx);

/** Returns how many days of notice were given and required. Returns undefined if the notice was long enough. */
function shortNotice({ type, noticeDate, date }: RegisterEntry) {
  const required = type === "Board Meeting" || type === "Committee Meeting" ? 7 : 21;
  if (!str(type) || isCircularResolution({ type }) || !isDate(noticeDate) || !isDate(date)) return;
  const days = daysBetween(noticeDate, date);
  return days < required ? { days, required } : undefined;
}

/** Checks a resolution by circulation, which the next board meeting must note in its minutes. */
function circularResolutionChecks(entry: RegisterEntry, ctx: RulesContext): RegisterCheck[] {
  const { out, bad, warn, info } = counter();
  const { circDate, date } = entry;
  if (isDate(circDate) && isDate(date) && circDate > date) {
    bad(`The draft was circulated on ${fmtD(circDate)}, after the resolution was passed on ${fmtD(date)}.`);
  }
  if (!isDate(date)) info("Enter the date of passing of the resolution.");
  if (!isDate(circDate)) info("Enter the date the draft resolution was circulated to the directors.");
  if (!isDate(date)) return out;
  const nextMeeting = nextBoardAfter(ctx, entry);
  if (!nextMeeting) {
    info(
      "This resolution is to be noted at the next board meeting. No board meeting is recorded after it yet.",
    );
  } else if (nextMeeting.circNoted === "Yes") {
    info(`Noted at the board meeting of ${fmtD(nextMeeting.date)}.`);
  } else {
    warn(
      `Not yet recorded as noted at the next board meeting, held on ${fmtD(nextMeeting.date)}. Open that meeting and answer the question on resolutions passed by circulation.`,
    );
  }
  return out;
}

/** Checks whether an AGM was held in time. */
function agmChecks(entry: RegisterEntry, ctx: RulesContext): RegisterCheck[] {
  const collector = counter();
  const { out, bad, info } = collector;
  const agm = agmInfo(ctx, entry);
  const { date } = entry;
  if (!agm) return out;
  if (!isDate(date)) {
    agmExtChecks(entry, agm, collector);
    return out;
  }
  const { fy, fyEnd, orig, ext, due6, due15, prev } = agm;
  if (agm.before) {
    bad(
      `Financial year ${fy} ended on ${fmtD(fyEnd)}, before the company's first financial year (it ends on ${fmtD(firstFyEnd(ctx))}). Check the financial year of this AGM.`,
    );
    return out;
  }
  if (date <= fyEnd) {
    bad(
      `AGM on ${fmtD(date)} is before the end of the financial year (${fy}) it relates to, which ends on ${fmtD(fyEnd)}.`,
    );
  }
  agmExtChecks(entry, agm, collector);
  if (ext) {
    if (date > ext) {
      bad(`AGM for FY ${fy} was held on ${fmtD(date)}, after the extended due date of ${fmtD(ext)}.`);
    } else if (date > orig) {
      info(
        `AGM held after the original due date of ${fmtD(orig)} but within the extension granted up to ${fmtD(ext)}.`,
      );
    }
  } else if (!isExtensionClaimed(entry, agm)) {
    if (date > due6) {
      const tail = agm.first ? "" : " Without an extension this is a default.";
      bad(`AGM for FY ${fy} was due by ${fmtD(due6)} (${agmPeriodText(agm)}). Held on ${fmtD(date)}.${tail}`);
    }
    if (due15 && date > due15) {
      bad(
        `The gap between the AGMs on ${fmtD(prev?.date)} and ${fmtD(date)} exceeds 15 months. This AGM was due by ${fmtD(due15)}.`,
      );
    }
  }
  return out;
}

function meetingChecks(entry: RegisterEntry, ctx: RulesContext): RegisterCheck[] {
  const { out, warn, info } = counter();
  if (isCircularResolution(entry)) return circularResolutionChecks(entry, ctx);
  duplicateSerialCheck(ctx, entry, warn);
  const pending = pendingCirc(ctx, entry);
  if (pending.length) {
    const dates = pending.map(({ date }) => fmtD(date)).join(", ");
    info(
      `Resolution${pending.length > 1 ? "s" : ""} passed by circulation since the previous board meeting: ${dates}.`,
    );
    if (entry.circNoted === "No") {
      warn(
        "The resolution passed by circulation is not noted in this meeting. It must be noted at the next board meeting.",
      );
    } else if (!entry.circNoted) {
      info("Say whether the resolution passed by circulation is noted in this meeting.");
    }
  }
  const notice = shortNotice(entry);
  if (notice && !ctx.filesFor?.(entry.id).shortConsent) {
    warn(
      `Notice given ${notice.days} days before the meeting; ${notice.required} days are required. Upload the consent for shorter notice below.`,
    );
  }
  return isAgm(entry, ctx) ? [...out, ...agmChecks(entry, ctx)] : out;
}

/**
 * Meetings of the board, of its committees and of the shareholders, and resolutions that the directors passed in
 * writing ("by circulation").
 */
export const MEETINGS: RegisterDef = {
  key: "meetings",
  fields: [
    { k: "type", l: "Meeting", t: "select", o: ml("meeting_types"), col: true },
    // Entries are sorted by `date`, so it also contains the date of passing of a resolution by circulation.
    { k: "date", l: "Date of meeting", t: "date", when: isMeeting, col: true, keepHidden: true },
    {
      k: "fy",
      l: "Financial year",
      t: "text",
      mono: true,
      col: true,
      hint: "Calculated from the date of meeting (April to March). For an AGM it is the financial year the AGM relates to, i.e. one year before the year of the meeting date",
    },
    {
      k: "serial",
      l: "Serial no.",
      t: "text",
      mono: true,
      when: isMeeting,
      col: true,
      hint: "e.g. BM 3/2025-26. After the first meeting, the next serial number is filled in automatically",
    },
    ...agmExtFields(isAgm),
    {
      k: "circDate",
      l: "Date of circulation",
      t: "date",
      when: isCircularResolution,
      hint: "Date the draft resolution and necessary papers were sent to the directors",
    },
    {
      k: "passDate",
      l: "Date of passing of resolution",
      t: "date",
      when: isCircularResolution,
      hint: "Date the resolution was approved by a majority of the directors",
    },
    { k: "noticeDate", l: "Notice sent on", t: "date", when: isMeeting },
    {
      k: "business",
      l: "Business transacted / resolutions passed",
      t: "textarea",
      wide: true,
      col: true,
    },
    {
      k: "circNoted",
      l: "Whether the resolution passed through circulation is noted in this meeting?",
      t: "yesno",
      when: (entry, ctx) => pendingCirc(ctx, entry).length > 0,
      hint: "A resolution passed by circulation must be noted at the next board meeting.",
    },
    { k: "minutesDate", l: "Minutes signed on", t: "date", when: isMeeting },
  ],
  docs: [
    { k: "circDraft", l: "Draft resolution and circulation papers", when: isCircularResolution },
    {
      k: "circApprovals",
      l: "Signed approvals of directors / resolution as passed",
      when: isCircularResolution,
    },
    { k: "notice", l: "Notice and agenda", when: isMeeting },
    { k: "attendance", l: "Attendance register", when: isMeeting },
    { k: "minutes", l: "Signed minutes", when: isMeeting },
    {
      k: "shortConsent",
      l: "Consent for shorter notice",
      when: (entry) => shortNotice(entry) !== undefined,
    },
    { k: "ctc", l: "Certified true copies of resolutions", opt: true },
    {
      k: "agmExtDoc",
      l: "Registrar's approval for extension of AGM",
      when: ({ type, agmExt }) => type === "AGM" && agmExt === "Yes",
    },
  ],
  due: [
    { f: "Minutes", from: "date", days: 30, done: "minutesDate", when: isMeeting },
    { f: "AGM", date: (entry, ctx) => agmInfo(ctx, entry)?.due, done: "date", when: isAgm },
  ],
  sort: "date",
  checks: meetingChecks,
  describe: ({ type, date }) => joinNonEmpty(type, fmtD(date)),
  autofill(draft, changedKey, { ctx, put, clear, follow }) {
    const hasChanged = (...keys: string[]) => keys.includes(changedKey);
    if (changedKey === "type") {
      // Meetings and resolutions by circulation have different date fields. The date moves to the visible one.
      const [visibleKey, hiddenKey] = isCircularResolution(draft)
        ? ["passDate", "date"]
        : ["date", "passDate"];
      draft[visibleKey] = str(draft[visibleKey]) || draft[hiddenKey];
    }
    // `passDate` is copied to `date`, because the other rules only read `date`. This also applies if the user has typed
    // `passDate` first, and then changed the type to a meeting.
    if (isCircularResolution(draft) || changedKey === "passDate") {
      // If the user empties `passDate`, the resolution hasn't been passed, so `date` is emptied too. Otherwise, the
      // next board meeting would have to note the resolution.
      draft.date = str(draft.passDate) || (changedKey === "passDate" ? "" : draft.date);
    }
    const financialYear = meetFy(draft);
    if (financialYear && hasChanged("date", "type", "passDate", "*")) {
      // `put` doesn't replace saved values. So a saved year is emptied first, if it followed from the meeting's old
      // date.
      const savedEntry = ctx.all("meetings").find(({ id }) => id === draft.id);
      if (savedEntry && draft.fy === savedEntry.fy && savedEntry.fy === meetFy(savedEntry)) draft.fy = "";
      put("fy", financialYear);
    }
    if (isCircularResolution(draft)) {
      clear("serial");
    } else if (hasChanged("date", "type", "*")) {
      follow("serial", nextSerial(ctx, draft));
    }
  },
};
