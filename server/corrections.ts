import { holderOf } from "./door/identities";
import { maySignIn } from "./door/rights";
import { endSessionsOf } from "./door/sessions";
import type { Clock } from "./store/clock";
import { type FolderSettings, openDataFolder } from "./store/dataFolder";
import { normalEmail } from "./store/identifiers";
import type { Store } from "./store/store";

/** What no screen corrects. Whoever runs the server does, while it is stopped. */
interface Records {
  store: Store;
  clock: Clock;
}

/** For somebody who has lost his mailbox, and with it the codes that go there. He signs in anew. */
function moveAddress({ store, clock }: Records, before: string, after: string): string {
  const [lost, address] = [normalEmail(before), normalEmail(after)];
  if (!/^\S+@\S+$/.test(address)) throw new Error(`"${after}" is no e-mail address.`);
  const members = store.inEveryFirm("staff", { email: lost }).filter(maySignIn);
  if (members.length === 0) throw new Error(`Nobody signs in with ${lost}.`);
  const isEntered = members.some(({ firmId }) =>
    store.inEveryFirm("staff", { email: address }).some((other) => other.firmId === firmId),
  );
  if (isEntered || holderOf({ store }, address)) throw new Error(`Somebody else signs in with ${address}.`);
  for (const { id, firmId, displayName } of members) {
    const summary = `gave ${displayName} the address ${address} in place of ${lost}`;
    store.firm(firmId, { id: null, now: clock.now }).edit("staff", id, { email: address }, { summary });
    endSessionsOf({ store }, id);
  }
  return `${members[0].displayName} signs in with ${address} from now on.`;
}

function renameFirm({ store }: Records, before: string, after: string): string {
  const name = after.trim();
  const firms = store.server.list("firms").filter((firm) => firm.name === before);
  if (!name) throw new Error("Say what the firm is called.");
  if (firms.length !== 1) {
    const names = store.server.list("firms").map((firm) => `"${firm.name}"`);
    throw new Error(
      `${firms.length === 0 ? "No firm is" : "Several firms are"} called "${before}". There are ${names.join(", ") || "none"}.`,
    );
  }
  store.server.write("firms", { ...firms[0], name });
  return `The firm is called ${name} from now on.`;
}

const CORRECTIONS = { "--address": moveAddress, "--firm": renameFirm };

/** Does what the command asks for, and answers what was done. Undefined where it asks for no correction. */
export function correct(
  settings: FolderSettings,
  clock: Clock,
  [what, before, after, ...others]: readonly string[],
): string | undefined {
  if (what === undefined || what === "--demo") return undefined;
  if (!Object.hasOwn(CORRECTIONS, what))
    throw new Error(
      `"${what}" is nothing that the server knows. It knows ${Object.keys(CORRECTIONS).join(" and ")}.`,
    );
  if (!before || !after || others.length > 0)
    throw new Error(`${what} takes what stands there now, and what shall, each in quotes.`);
  const { store, close } = openDataFolder(settings);
  try {
    return store.together(() =>
      CORRECTIONS[what as keyof typeof CORRECTIONS]({ store, clock }, before, after),
    );
  } finally {
    close();
  }
}
