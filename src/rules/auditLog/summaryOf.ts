import type { AuditLogEntry } from "@/contract/auditLog";

/** "followUpCreated" is "follow up created". */
const inWords = (name: string) => name.replace(/([a-z0-9])([A-Z])/g, "$1 $2").toLowerCase();

/** What somebody did, after his name. Where nobody wrote a sentence, its names tell: "Follow up created invoice". */
export function summaryOf({ summary, action, entityType }: AuditLogEntry): string {
  if (summary) return summary;
  const [, verb = action] = action.split(".");
  const words = `${inWords(verb)} ${inWords(entityType)}`;
  return words.charAt(0).toUpperCase() + words.slice(1);
}
