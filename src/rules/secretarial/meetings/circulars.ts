import { meetings } from "@/rules/secretarial/common/context";
import { isDate } from "@/rules/secretarial/common/dates";
import type { RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { sortByText, str } from "@/rules/secretarial/common/textAndNumbers";

/** A resolution that the directors passed without meeting; the next board meeting has to note it. */
export const isCirc = ({ type }: RegisterEntry): boolean => type === "Resolution by Circulation";

const otherBoards = (ctx: RulesContext, id: string | undefined) =>
  sortByText(
    meetings(ctx, "Board Meeting").filter((board) => isDate(board.date) && board.id !== id),
    ({ date }) => str(date),
  );

/** The resolutions that a board meeting has to note: those since the board met before. */
export function pendingCirc(ctx: RulesContext, { id, type, date }: RegisterEntry): RegisterEntry[] {
  if (type !== "Board Meeting" || !isDate(date)) return [];
  const before = str(otherBoards(ctx, id).findLast((board) => str(board.date) < date)?.date);
  return ctx
    .all("meetings")
    .filter((circ) => isCirc(circ) && isDate(circ.date) && circ.date < date && circ.date >= before);
}

/** The board meeting that follows a resolution. */
export const nextBoardAfter = (ctx: RulesContext, { id, date }: RegisterEntry): RegisterEntry | undefined =>
  otherBoards(ctx, id).find((board) => str(board.date) > str(date));
