import { isDate } from "./dates";
import type { RegisterEntry, RulesContext } from "./model";
import { str } from "./textAndNumbers";

/** Returns a condition for `when`: the entry answers "Yes" to all these questions. */
export const yes =
  (...keys: string[]) =>
  (entry: RegisterEntry): boolean =>
    keys.every((key) => entry[key] === "Yes");

/** Whether the company is a One Person Company, "OPC" for short. */
export const isOpcCtx = ({ company }: RulesContext): boolean => company.kind === "One Person Company";

export const meetings = (ctx: RulesContext, type?: string): readonly RegisterEntry[] =>
  type ? ctx.all("meetings").filter((meeting) => meeting.type === type) : ctx.all("meetings");

/** Finds a meeting of one of these types on a date. */
export const meetingOn = (
  ctx: RulesContext,
  date: unknown,
  types: readonly string[],
): RegisterEntry | undefined =>
  isDate(date)
    ? ctx
        .all("meetings")
        .find((meeting) => meeting.date === date && types.some((type) => type === meeting.type))
    : undefined;

/** Suggests the dates of the board meetings, for fields with the date of a board's decision. */
export const boardDates = (_entry: RegisterEntry, ctx: RulesContext): string[] =>
  meetings(ctx, "Board Meeting").map(({ date }) => str(date));
