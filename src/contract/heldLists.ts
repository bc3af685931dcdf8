// Whoever reads a long list again names the one that he holds, and is told only what has changed since.

import type { RpcSuccess } from "./rpc";

/** The lists that are read so: they grow with the years. */
export const longLists = [
  "chat.listConversations",
  "invoices.list",
  "leads.list",
  "payments.list",
  "secretarial.companies.list",
  "secretarial.templates.list",
  "tasks.list",
] as const;

/** The header that names it. */
export const HELD_HEADER = "held-list";

/** So many records that follow each other in the held list, from a place on. */
type Run = [from: number, count: number];

export interface ListAnswer<Item> {
  items: (Item | Run)[];
  told?: RpcSuccess["told"];
}

/** A list as whoever holds an older one is told of it: what stays is a run of that, and what isn't named is gone. */
export function sinceHeld<Item extends object>(
  held: readonly Item[],
  items: readonly Item[],
): (Item | Run)[] {
  const places = new Map(held.map((item, place) => [item, place]));
  const told: (Item | Run)[] = [];
  let run: Run | undefined;
  for (const item of items) {
    const place = places.get(item);
    if (run && place === run[0] + run[1]) run[1] += 1;
    else {
      run = place === undefined ? undefined : [place, 1];
      told.push(run ?? item);
    }
  }
  return told;
}

/** The whole list again. It is the held one itself when nothing has changed. */
export function withHeld<Item extends object>(held: Item[], told: readonly (Item | Run)[]): Item[] {
  const [first] = told;
  if (told.length === 1 && Array.isArray(first) && first[1] === held.length) return held;
  return told.flatMap((part) => (Array.isArray(part) ? held.slice(part[0], part[0] + part[1]) : part));
}
