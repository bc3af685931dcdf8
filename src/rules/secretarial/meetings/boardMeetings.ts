import { isOpcCtx, meetings } from "@/rules/secretarial/common/context";
import { addDays, daysBetween, fmtD, isDate, today } from "@/rules/secretarial/common/dates";
import { counter } from "@/rules/secretarial/common/findings";
import type { RegisterCheck, RulesContext } from "@/rules/secretarial/common/model";
import { boardNow } from "@/rules/secretarial/registers/directorsNow";

const met = (count: number) => `${count} board meeting${count === 1 ? "" : "s"}`;

/** One calendar year of a company. */
interface Year {
  year: string;
  /** The days on which the board met. */
  dates: readonly string[];
  isOver: boolean;
  now: string;
}

/** A small company's first year: two meetings, if there is still room for them. */
function firstSmallYear({ year, dates, isOver }: Year): RegisterCheck[] {
  const [first] = dates;
  const last = dates.at(-1);
  const isTooLate = isOver || (first !== undefined && addDays(first, 90) >= `${year}-12-31`);
  const { out, bad, warn } = counter();
  if (first === undefined || last === undefined || dates.length < 2) {
    if (isTooLate) {
      bad(
        `Only ${met(dates.length)} in ${year}, the year of incorporation. A small company / OPC needs at least 2 board meetings in a calendar year, at least 90 days apart.`,
      );
    } else {
      warn(
        `${year}: ${dates.length} of the 2 required board meetings held so far. The two must be at least 90 days apart.`,
      );
    }
  } else if (daysBetween(first, last) < 90) {
    const found = `The board meetings held in ${year} (${fmtD(first)} to ${fmtD(last)}) are only ${daysBetween(first, last)} days apart. A small company / OPC must hold at least 2 board meetings in a calendar year with a gap of at least 90 days between them.`;
    if (isTooLate) bad(found);
    else warn(`${found} Hold another meeting at least 90 days after the first.`);
  }
  return out;
}

/** A small company's other years: a meeting in each half. */
function smallYear({ year, dates, isOver, now }: Year): RegisterCheck[] {
  const middle = `${year}-06-30`;
  const { out, bad, info } = counter();
  const [first] = dates.filter((date) => date <= middle);
  const last = dates.findLast((date) => date > middle);
  if (!first && (isOver || now > middle)) {
    bad(
      `No board meeting in the first half of ${year} (January to June). A small company / OPC needs at least 2 board meetings a year, one in each half.`,
    );
  }
  if (!last && isOver) {
    bad(
      `No board meeting in the second half of ${year} (July to December). A small company / OPC needs at least 2 board meetings a year, one in each half.`,
    );
  } else if (!last && first) {
    info(`${year}: no board meeting yet in the second half (July to December).`);
  }
  if (first && last && daysBetween(first, last) < 90) {
    bad(
      `${year}: the gap between the board meetings of the two halves (${fmtD(first)} and ${fmtD(last)}) is less than 90 days.`,
    );
  }
  return out;
}

/** Any other company's year: four meetings, but for the first. */
function fullYear({ year, dates, isOver }: Year, isFirst: boolean): RegisterCheck[] {
  const { out, bad, warn, info } = counter();
  if (dates.length >= 4) return out;
  if (isFirst) {
    if (isOver) {
      warn(`Only ${met(dates.length)} in ${year}, the year of incorporation. Other years need at least 4.`);
    }
  } else if (isOver) {
    bad(`Only ${met(dates.length)} in ${year}; at least 4 are required in each calendar year.`);
  } else {
    info(`${year}: ${dates.length} of the 4 required board meetings held so far.`);
  }
  return out;
}

/** Whether the board meets as often as it must, from the incorporation until today. */
export function boardMeetingChecks(ctx: RulesContext): RegisterCheck[] {
  const { out, bad, warn, info } = counter();
  const { incDate, small } = ctx.company;
  if (!isDate(incDate)) return out;
  const now = today();
  const isOpc = isOpcCtx(ctx);
  const isSmall = isOpc || small === "Yes";
  const dates = meetings(ctx, "Board Meeting")
    .map(({ date }) => date)
    .filter(isDate)
    .sort();

  if (daysBetween(incDate, now) > 30) {
    if (!dates.length) {
      warn("No board meetings recorded. The first must be held within 30 days of incorporation.");
    } else if (daysBetween(incDate, dates[0]) > 30) {
      warn(`First board meeting (${fmtD(dates[0])}) was more than 30 days after incorporation.`);
    }
  }
  if (isOpc && ctx.all("directors").length && boardNow(ctx).length <= 1) {
    info("One Person Company with a single director: board meetings are not required.");
    return out;
  }

  const firstYear = Number(incDate.slice(0, 4));
  const thisYear = Number(now.slice(0, 4));
  for (let number = firstYear; number <= thisYear; number += 1) {
    const year = String(number).padStart(4, "0");
    const ofYear = dates.filter((date) => date.startsWith(year));
    const about = { year, dates: ofYear, isOver: number < thisYear, now };
    const isFirst = number === firstYear;
    if (!isSmall) out.push(...fullYear(about, isFirst));
    else out.push(...(isFirst ? firstSmallYear(about) : smallYear(about)));
  }

  for (const [index, date] of dates.slice(1).entries()) {
    const before = dates[index];
    const days = daysBetween(before, date);
    const areHalves =
      before.slice(0, 4) === date.slice(0, 4) && before.slice(5) <= "06-30" && date.slice(5) > "06-30";
    if (isSmall && areHalves && days < 90) {
      info(
        `Board meetings on ${fmtD(before)} and ${fmtD(date)} are only ${days} days apart. For a small company / OPC the two meetings of a year must be at least 90 days apart.`,
      );
    } else if (!isSmall && days > 120) {
      warn(`${days} days between board meetings on ${fmtD(before)} and ${fmtD(date)}; the limit is 120.`);
    }
  }
  const last = dates.at(-1);
  const since = last ? daysBetween(last, now) : 0;
  if (!isSmall && since > 120) {
    bad(`No board meeting for ${since} days (last on ${fmtD(last)}). The gap must not exceed 120 days.`);
  }
  return out;
}
