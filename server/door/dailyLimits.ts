import type { WholeFirm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import type { Desk } from "./answers";
import type { Repeater } from "./onceOnly";

interface Counted {
  firm: WholeFirm;
  /** "mails", "bytes", and whose they are where each has his own. */
  what: string;
}

const idOf = ({ firm, what }: Counted) => `${firm.id} ${what}`;

/** So much was done since midnight. It's kept in the database, so that a restart forgets nothing. */
export function doneToday({ clock }: Pick<Desk, "clock">, counted: Counted): number {
  const known = counted.firm.get("dailyAmounts", idOf(counted));
  return known?.day === clock.today() ? known.amount : 0;
}

export function countToday(desk: Pick<Desk, "clock">, counted: Counted, amount: number): void {
  counted.firm.write("dailyAmounts", {
    id: idOf(counted),
    day: desk.clock.today(),
    amount: doneToday(desk, counted) + amount,
  });
}

const inWords = (megabytes: number) => (megabytes < 1000 ? `${megabytes} MB` : `${megabytes / 1000} GB`);

/** Does what stores so many bytes, unless it is too much for one day: a full disk would stop every firm. */
export async function storeToday<T>(
  desk: Desk,
  { id, firm: { whole: firm }, isContact }: Repeater,
  bytes: number,
  run: () => Promise<T>,
): Promise<T> {
  const { firmMegabytesADay, contactMegabytesADay } = desk.settings;
  const limits = [{ what: "bytes", who: "Your firm has", most: firmMegabytesADay }];
  if (isContact) limits.push({ what: `bytes ${id}`, who: "You have", most: contactMegabytesADay });
  for (const { what, who, most } of limits) {
    if (doneToday(desk, { firm, what }) + bytes <= most * 1_000_000) continue;
    throw new Refusal(
      "rate_limited",
      `${who} stored nearly ${inWords(most)} today, the most for one day. This goes on after midnight.`,
    );
  }
  const result = await run();
  firm.together(() => {
    for (const { what } of limits) countToday(desk, { firm, what }, bytes);
  });
  return result;
}
