import type { Clock } from "@server/store/clock";
import type { UnrestrictedFirm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import type { DailyAmount } from "@server/store/tables/dailyAmounts";
import type { ServerContext } from "./defineHandlers";
import type { RequestSender } from "./idempotency";

/** How much a firm, or a client's contact, may do per day, such as sending mails to 20,000 recipients. */
interface DailyLimit {
  firm: UnrestrictedFirm;
  counter: string;
  maximum: number;
}

/** Counts what was used since midnight, for the daily limits. */
export class DailyAmounts {
  readonly #cachedAmounts = new Map<string, DailyAmount & { saved: number }>();

  constructor(private readonly clock: Pick<Clock, "today">) {}

  isWithinLimit(limit: DailyLimit, amount: number): boolean {
    return this.#getTodaysAmount(limit).amount + amount <= limit.maximum;
  }

  add(limit: DailyLimit, amount: number): void {
    const cached = this.#getTodaysAmount(limit);
    cached.amount += amount;
    // Saves the amount only once it has changed by a hundredth of the maximum, because saving takes as long as the
    // counted change itself. After a restart, the unsaved part is missing.
    if (Math.abs(cached.amount - cached.saved) < limit.maximum / 100) return;
    const { saved: _before, ...amountRecord } = cached;
    limit.firm.write("dailyAmounts", amountRecord);
    cached.saved = cached.amount;
  }

  #getTodaysAmount({ firm, counter }: DailyLimit) {
    const id = `${firm.id} ${counter}`;
    const day = this.clock.today();
    const latest = this.#cachedAmounts.get(id) ?? firm.get("dailyAmounts", id);
    const today =
      latest?.day === day ? { saved: latest.amount, ...latest } : { id, day, amount: 0, saved: 0 };
    this.#cachedAmounts.set(id, today);
    return today;
  }
}

const formatMegabytes = (megabytes: number) =>
  megabytes < 1000 ? `${megabytes} MB` : `${megabytes / 1000} GB`;

/**
 * Runs a change that stores this many bytes, unless it exceeds a daily limit. Without limits, one firm could fill the
 * disk, and then no firm could save anything.
 */
export async function runWithinStorageLimits<T>(
  { settings, dailyAmounts, store }: ServerContext,
  { id, firm: { unrestricted: firm }, isContact }: RequestSender,
  bytes: number,
  run: () => Promise<T>,
): Promise<T> {
  const { firmMegabytesADay, contactMegabytesADay } = settings;
  const limits = [{ counter: "bytes", subject: "Your firm has", megabytes: firmMegabytesADay }];
  if (isContact)
    limits.push({ counter: `bytes ${id}`, subject: "You have", megabytes: contactMegabytesADay });
  const dailyLimits = limits.map((limit) => ({ ...limit, firm, maximum: limit.megabytes * 1_000_000 }));
  const exceeded = dailyLimits.find((limit) => !dailyAmounts.isWithinLimit(limit, bytes));
  if (exceeded) {
    throw new Refusal(
      "rate_limited",
      `${exceeded.subject} stored nearly ${formatMegabytes(exceeded.megabytes)} today, which is the limit for one day. You can continue after midnight.`,
    );
  }
  const result = await run();
  for (const limit of dailyLimits) store.afterCommit(() => dailyAmounts.add(limit, bytes));
  return result;
}
