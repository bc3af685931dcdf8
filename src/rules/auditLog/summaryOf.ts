import type { AuditLogEntry } from "@/contract/auditLog";

/** Converts "followUpCreated" to "follow up created". */
const camelCaseToWords = (name: string) => name.replace(/([a-z0-9])([A-Z])/g, "$1 $2").toLowerCase();

/**
 * What the user did, to be shown after their name. An entry without a summary gets one such as "Follow up created
 * invoice".
 */
export function summaryOf({ summary, action, entityType }: AuditLogEntry): string {
  if (summary) return summary;
  const [, verb = action] = action.split(".");
  const words = `${camelCaseToWords(verb)} ${camelCaseToWords(entityType)}`;
  return words.charAt(0).toUpperCase() + words.slice(1);
}
