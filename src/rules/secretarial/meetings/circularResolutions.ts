import { meetings } from "@/rules/secretarial/common/context";
import { isDate } from "@/rules/secretarial/common/dates";
import type { RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { sortByText, str } from "@/rules/secretarial/common/textAndNumbers";

/** Whether an entry is a resolution that the directors passed in writing, without a meeting ("by circulation"). */
export const isCircularResolution = ({ type }: RegisterEntry): boolean =>
  type === "Resolution by Circulation";

const otherBoardMeetings = (ctx: RulesContext, id: string | undefined) =>
  sortByText(
    meetings(ctx, "Board Meeting").filter((board) => isDate(board.date) && board.id !== id),
    ({ date }) => str(date),
  );

/**
 * Returns the circular resolutions that a board meeting must note in its minutes: those since the previous board
 * meeting.
 */
export function pendingCirc(ctx: RulesContext, { id, type, date }: RegisterEntry): RegisterEntry[] {
  if (type !== "Board Meeting" || !isDate(date)) return [];
  const previousDate = str(otherBoardMeetings(ctx, id).findLast((board) => str(board.date) < date)?.date);
  return ctx
    .all("meetings")
    .filter(
      (circ) =>
        isCircularResolution(circ) && isDate(circ.date) && circ.date < date && circ.date >= previousDate,
    );
}

/** Returns the next board meeting after a circular resolution, which must note the resolution. */
export const nextBoardAfter = (ctx: RulesContext, { id, date }: RegisterEntry): RegisterEntry | undefined =>
  otherBoardMeetings(ctx, id).find((board) => str(board.date) > str(date));
