import type { ChatMessage } from "@/contract/chat";
import { formatDateOnly } from "@/ui/kit/dates";

interface DayGroup {
  day: string;
  messages: ChatMessage[];
}

/** The messages under the day that each was written on. Their order stays. */
export function groupByDay(messages: readonly ChatMessage[]): DayGroup[] {
  const groups: DayGroup[] = [];
  for (const message of messages) {
    const day = formatDateOnly(message.createdAt);
    const last = groups.at(-1);
    if (last?.day === day) last.messages.push(message);
    else groups.push({ day, messages: [message] });
  }
  return groups;
}
