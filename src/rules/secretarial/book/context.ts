import { isDate } from "./dates";
import type { RegisterEntry, RulesContext } from "./model";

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
