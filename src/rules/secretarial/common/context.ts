import { isDate } from "./dates";
import type { RegisterEntry, RulesContext } from "./model";
import { str } from "./textAndNumbers";

/** Whether an entry answers all these questions with "Yes". */
export const yes =
  (...keys: string[]) =>
  (entry: RegisterEntry): boolean =>
    keys.every((key) => entry[key] === "Yes");

/** "OPC" in what the user reads. */
export const isOpcCtx = ({ company }: RulesContext): boolean => company.kind === "One Person Company";

export const meetings = (ctx: RulesContext, type?: string): readonly RegisterEntry[] =>
  type ? ctx.all("meetings").filter((meeting) => meeting.type === type) : ctx.all("meetings");

/** The first meeting of one of these types on a date. */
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

/** Dates to choose from for what the board decides. */
export const boardDates = (_entry: RegisterEntry, ctx: RulesContext): string[] =>
  meetings(ctx, "Board Meeting").map(({ date }) => str(date));
