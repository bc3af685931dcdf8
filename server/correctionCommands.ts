import { findVerifiedAccount } from "./api/accountLookup";
import { canSignIn } from "./api/rights";
import { endUserSessions } from "./api/sessions";
import type { Clock } from "./store/clock";
import { type FolderSettings, openDataFolder } from "./store/dataFolder";
import { normalizeEmail } from "./store/identifiers";
import type { Store } from "./store/store";

interface CorrectionContext {
  store: Store;
  clock: Clock;
}

/** For a user who has lost access to their mailbox, where their sign-in codes are sent. Ends all their sessions. */
function changeStaffEmail({ store, clock }: CorrectionContext, oldEmail: string, newEmail: string): string {
  const [oldAddress, newAddress] = [normalizeEmail(oldEmail), normalizeEmail(newEmail)];
  if (!/^\S+@\S+$/.test(newAddress)) throw new Error(`"${newEmail}" isn't an e-mail address.`);
  const members = store.findInAllFirms("staff", { email: oldAddress }).filter(canSignIn);
  if (members.length === 0) throw new Error(`No user signs in with ${oldAddress}.`);
  const isAddressInFirm = members.some(({ firmId }) =>
    store.findInAllFirms("staff", { email: newAddress }).some((other) => other.firmId === firmId),
  );
  if (isAddressInFirm || findVerifiedAccount({ store }, newAddress))
    throw new Error(`Another user already signs in with ${newAddress}.`);
  for (const { id, firmId, displayName } of members) {
    const summary = `changed the e-mail address of ${displayName} from ${oldAddress} to ${newAddress}`;
    store.firm(firmId, { id: null, now: clock.now }).edit("staff", id, { email: newAddress }, { summary });
    endUserSessions({ store }, id);
  }
  return `${members[0].displayName} signs in with ${newAddress} from now on.`;
}

function renameFirm({ store }: CorrectionContext, oldName: string, newName: string): string {
  const name = newName.trim();
  const firms = store.server.list("firms").filter((firm) => firm.name === oldName);
  if (!name) throw new Error("The new name is empty.");
  if (firms.length !== 1) {
    const names = store.server.list("firms").map((firm) => `"${firm.name}"`);
    throw new Error(
      `${firms.length === 0 ? "No firm is" : "Several firms are"} called "${oldName}". These are all firms: ${names.join(", ") || "none"}.`,
    );
  }
  store.server.write("firms", { ...firms[0], name });
  return `The firm is called ${name} from now on.`;
}

const CORRECTION_COMMANDS = { "--address": changeStaffEmail, "--firm": renameFirm };

/**
 * Runs a correction for which there is no screen, such as `--firm "Old name" "New name"`. The server must be stopped.
 * Returns what was done, or undefined if the arguments don't request a correction.
 */
export function runCorrectionCommand(
  settings: FolderSettings,
  clock: Clock,
  [command, oldValue, newValue, ...extraArguments]: readonly string[],
): string | undefined {
  if (command === undefined || command === "--demo") return undefined;
  if (!Object.hasOwn(CORRECTION_COMMANDS, command))
    throw new Error(
      `There is no command "${command}". The commands are ${Object.keys(CORRECTION_COMMANDS).join(" and ")}.`,
    );
  if (!oldValue || !newValue || extraArguments.length > 0)
    throw new Error(`${command} needs the current value and the new one, each in quotes.`);
  const { store, close } = openDataFolder(settings);
  try {
    return store.runInTransaction(() =>
      CORRECTION_COMMANDS[command as keyof typeof CORRECTION_COMMANDS]({ store, clock }, oldValue, newValue),
    );
  } finally {
    close();
  }
}
