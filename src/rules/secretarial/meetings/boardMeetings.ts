import { isOpcCtx, meetings } from "@/rules/secretarial/common/context";
import { addDays, daysBetween, fmtD, isDate, today } from "@/rules/secretarial/common/dates";
import { counter } from "@/rules/secretarial/common/findings";
import type { RegisterCheck, RulesContext } from "@/rules/secretarial/common/model";
import { boardNow } from "@/rules/secretarial/registers/directorsNow";

const boardMeetingsText = (count: number) => `${count} board meeting${count === 1 ? "" : "s"}`;

interface CalendarYear {
  year: string;
  /** The dates of the board meetings, oldest first. */
  dates: readonly string[];
  isOver: boolean;
  currentDate: string;
}

/** In the year of its incorporation, a small company must hold two board meetings, at least 90 days apart. */
function smallCompanyFirstYearChecks({ year, dates, isOver }: CalendarYear): RegisterCheck[] {
  const [first] = dates;
  const last = dates.at(-1);
  const isTooLateForAnother = isOver || (first !== undefined && addDays(first, 90) >= `${year}-12-31`);
  const { out, bad, warn } = counter();
  if (first === undefined || last === undefined || dates.length < 2) {
    if (isTooLateForAnother) {
      bad(
        `Only ${boardMeetingsText(dates.length)} in ${year}, the year of incorporation. A small company / OPC needs at least 2 board meetings in a calendar year, at least 90 days apart.`,
      );
    } else {
      warn(
        `${year}: ${dates.length} of the 2 required board meetings held so far. The two must be at least 90 days apart.`,
      );
    }
  } else if (daysBetween(first, last) < 90) {
    const tooCloseMessage = `The board meetings held in ${year} (${fmtD(first)} to ${fmtD(last)}) are only ${daysBetween(first, last)} days apart. A small company / OPC must hold at least 2 board meetings in a calendar year with a gap of at least 90 days between them.`;
    if (isTooLateForAnother) bad(tooCloseMessage);
    else warn(`${tooCloseMessage} Hold another meeting at least 90 days after the first.`);
  }
  return out;
}

/**
 * In each year after the one of its incorporation, a small company must hold a board meeting in each half of the year. The
 * two must be at least 90 days apart.
 */
function smallCompanyYearChecks({ year, dates, isOver, currentDate }: CalendarYear): RegisterCheck[] {
  const middle = `${year}-06-30`;
  const { out, bad, info } = counter();
  const [first] = dates.filter((date) => date <= middle);
  const last = dates.findLast((date) => date > middle);
  if (!first && (isOver || currentDate > middle)) {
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

/**
 * Companies that aren't small must hold four board meetings a year. In the year of incorporation, fewer only cause a
 * warning.
 */
function otherCompanyYearChecks(
  { year, dates, isOver }: CalendarYear,
  isFirstYear: boolean,
): RegisterCheck[] {
  const { out, bad, warn, info } = counter();
  if (dates.length >= 4) return out;
  if (isFirstYear) {
    if (isOver) {
      warn(
        `Only ${boardMeetingsText(dates.length)} in ${year}, the year of incorporation. Other years need at least 4.`,
      );
    }
  } else if (isOver) {
    bad(`Only ${boardMeetingsText(dates.length)} in ${year}; at least 4 are required in each calendar year.`);
  } else {
    info(`${year}: ${dates.length} of the 4 required board meetings held so far.`);
  }
  return out;
}

/** Checks whether the board has met as often as the law requires, in each year since the incorporation. */
export function boardMeetingChecks(ctx: RulesContext): RegisterCheck[] {
  const { out, bad, warn, info } = counter();
  const { incDate, small } = ctx.company;
  if (!isDate(incDate)) return out;
  const currentDate = today();
  const isOpc = isOpcCtx(ctx);
  const isSmall = isOpc || small === "Yes";
  const dates = meetings(ctx, "Board Meeting")
    .map(({ date }) => date)
    .filter(isDate)
    .sort();

  if (daysBetween(incDate, currentDate) > 30) {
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
  const thisYear = Number(currentDate.slice(0, 4));
  for (let yearNumber = firstYear; yearNumber <= thisYear; yearNumber += 1) {
    const year = String(yearNumber).padStart(4, "0");
    const datesInYear = dates.filter((date) => date.startsWith(year));
    const calendarYear = { year, dates: datesInYear, isOver: yearNumber < thisYear, currentDate };
    const isFirstYear = yearNumber === firstYear;
    if (!isSmall) out.push(...otherCompanyYearChecks(calendarYear, isFirstYear));
    else
      out.push(
        ...(isFirstYear ? smallCompanyFirstYearChecks(calendarYear) : smallCompanyYearChecks(calendarYear)),
      );
  }

  for (const [index, date] of dates.slice(1).entries()) {
    const earlier = dates[index];
    const days = daysBetween(earlier, date);
    const areInBothHalves =
      earlier.slice(0, 4) === date.slice(0, 4) && earlier.slice(5) <= "06-30" && date.slice(5) > "06-30";
    if (isSmall && areInBothHalves && days < 90) {
      info(
        `Board meetings on ${fmtD(earlier)} and ${fmtD(date)} are only ${days} days apart. For a small company / OPC the two meetings of a year must be at least 90 days apart.`,
      );
    } else if (!isSmall && days > 120) {
      warn(`${days} days between board meetings on ${fmtD(earlier)} and ${fmtD(date)}; the limit is 120.`);
    }
  }
  const last = dates.at(-1);
  const daysSinceLast = last ? daysBetween(last, currentDate) : 0;
  if (!isSmall && daysSinceLast > 120) {
    bad(
      `No board meeting for ${daysSinceLast} days (last on ${fmtD(last)}). The gap must not exceed 120 days.`,
    );
  }
  return out;
}
