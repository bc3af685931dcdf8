import { chmodSync, mkdirSync, readdirSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { CannotStart, inWords, signIn } from "./cannotStart";
import { Store } from "./store";
import { hasKey, makeKey, openVault, setKeyAside, type Vault } from "./vault";

export interface FolderSettings {
  dataFolder: string;
  port: number;
  /** Whether to go on with a new key where that of the data folder is lost, and with it the passwords kept there. */
  withoutKey?: boolean;
}

/** All that the server keeps. */
interface DataFolder {
  store: Store;
  vault: Vault;
  close: () => void;
}

/**
 * Opens the folder, unless something in it isn't well or another server works there. A key that is lost for good can be
 * done without.
 */
export function openDataFolder({ dataFolder: folder, port, withoutKey }: FolderSettings): DataFolder {
  let store: Store | undefined;
  try {
    mkdirSync(folder, { recursive: true });
    const records = statSync(join(folder, "kavlo.db"), { throwIfNoEntry: false });
    if (hasKey(folder) && !records?.size) throw new CannotStart("noRecords", folder);
    store = new Store(folder);
    const vault = openVaultOf(store, folder, withoutKey);
    writeFileSync(signIn(folder), `port ${port}, process ${process.pid}`, { mode: 0o600 });
    closeToOthers(folder);
    const close = () => {
      // Somebody may have tidied it away.
      rmSync(signIn(folder), { force: true });
      store?.close();
    };
    return { store, vault, close };
  } catch (error) {
    store?.close();
    throw inWords(error, folder);
  }
}

function openVaultOf(store: Store, folder: string, withoutKey = false): Vault {
  const sealed = store.findSealed();
  if (!sealed && !hasKey(folder)) makeKey(folder);
  const vault = hasKey(folder) ? openVault(folder) : undefined;
  if (vault && (!sealed || opens(vault, sealed))) return vault;
  if (!withoutKey) throw new CannotStart("noKey", folder);
  beginWithNewKey(store, folder);
  return openVault(folder);
}

function opens(vault: Vault, sealed: string): boolean {
  try {
    vault.open(sealed);
    return true;
  } catch {
    return false;
  }
}

/** Empties what only the lost key opens. A copy stays, and so does the key that lies there: it may be another folder's. */
function beginWithNewKey(store: Store, folder: string): void {
  const copy = `kavlo.db-before-${new Date().toISOString().replace(/\D/g, "")}`;
  store.copyTo(join(folder, copy));
  setKeyAside(folder);
  const count = store.emptySealed();
  makeKey(folder);
  console.error(
    `The key vault.key was lost, so ${count} ${count === 1 ? "password was" : "passwords were"} emptied that only it opens, and there is a new one. Should it turn up: ${copy} holds all as it was before.`,
  );
}

/** PAN and Aadhaar numbers lie here, so nobody else who uses the machine may read them. */
function closeToOthers(folder: string): void {
  chmodSync(folder, 0o700);
  // The vault's key and the messages are written like this from the start.
  for (const file of readdirSync(folder)) {
    if (file.startsWith("kavlo.db")) chmodSync(join(folder, file), 0o600);
  }
}
