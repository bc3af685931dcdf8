import type { ChatMessage } from "@/contract/chat";
import { formatDateOnly } from "@/ui/kit/dates";

interface DayGroup {
  day: string;
  messages: ChatMessage[];
}

/** Groups messages by the day on which they were sent. Keeps their order. */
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
