import type { Clock } from "@server/store/clock";
import type { WholeFirm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import type { DailyAmount } from "@server/store/tables/dailyAmounts";
import type { Desk } from "./answers";
import type { Repeater } from "./onceOnly";

/** Something that a firm, or somebody, does only so much of in a day. */
interface Limited {
  firm: WholeFirm;
  what: string;
  most: number;
}

/** How much was done since midnight. */
export class DailyAmounts {
  readonly #known = new Map<string, DailyAmount & { saved: number }>();

  constructor(private readonly clock: Pick<Clock, "today">) {}

  hasRoom(limited: Limited, amount: number): boolean {
    return this.#of(limited).amount + amount <= limited.most;
  }

  count(limited: Limited, amount: number): void {
    const known = this.#of(limited);
    known.amount += amount;
    // A restart may forget the last hundredth. Each time would take as long as the change itself.
    if (Math.abs(known.amount - known.saved) < limited.most / 100) return;
    const { saved: _before, ...done } = known;
    limited.firm.write("dailyAmounts", done);
    known.saved = known.amount;
  }

  #of({ firm, what }: Limited) {
    const id = `${firm.id} ${what}`;
    const day = this.clock.today();
    const last = this.#known.get(id) ?? firm.get("dailyAmounts", id);
    const today = last?.day === day ? { saved: last.amount, ...last } : { id, day, amount: 0, saved: 0 };
    this.#known.set(id, today);
    return today;
  }
}

const inWords = (megabytes: number) => (megabytes < 1000 ? `${megabytes} MB` : `${megabytes / 1000} GB`);

/** Does what stores so many bytes, unless it is too much for one day: a full disk would stop every firm. */
export async function storeToday<T>(
  { settings, dailyAmounts, store }: Desk,
  { id, firm: { whole: firm }, isContact }: Repeater,
  bytes: number,
  run: () => Promise<T>,
): Promise<T> {
  const { firmMegabytesADay, contactMegabytesADay } = settings;
  const limits = [{ what: "bytes", who: "Your firm has", megabytes: firmMegabytesADay }];
  if (isContact) limits.push({ what: `bytes ${id}`, who: "You have", megabytes: contactMegabytesADay });
  const limited = limits.map((limit) => ({ ...limit, firm, most: limit.megabytes * 1_000_000 }));
  const full = limited.find((limit) => !dailyAmounts.hasRoom(limit, bytes));
  if (full) {
    throw new Refusal(
      "rate_limited",
      `${full.who} stored nearly ${inWords(full.megabytes)} today, the most for one day. This goes on after midnight.`,
    );
  }
  const result = await run();
  for (const limit of limited) store.afterCommit(() => dailyAmounts.count(limit, bytes));
  return result;
}
