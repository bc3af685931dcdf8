import { fmtD } from "@/rules/secretarial/common/dates";

/** Ids and embedded images, which the message doesn't show. */
const UNREADABLE = /^([\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$|data:)/i;

/** The error at a field that another user has changed at the same time. */
export function otherValueMessage(otherValue: unknown): string {
  const ending = "Save again to keep your value.";
  if (otherValue === undefined || otherValue === null || otherValue === "")
    return `A colleague has cleared this. ${ending}`;
  const isShown =
    typeof otherValue === "number" || (typeof otherValue === "string" && !UNREADABLE.test(otherValue));
  return isShown
    ? `A colleague has changed this to “${fmtD(otherValue)}”. ${ending}`
    : `A colleague has changed this too. ${ending}`;
}
