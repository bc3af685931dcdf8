import { chmodSync, mkdirSync, readdirSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { CannotStart, inWords, signIn } from "./cannotStart";
import { Store } from "./store";
import { hasKey, makeKey, openVault, type Vault } from "./vault";

/** All that the server keeps. */
interface DataFolder {
  store: Store;
  vault: Vault;
  close: () => void;
}

/** Opens the folder, unless something in it isn't well or another server works there. */
export function openDataFolder(folder: string, port: number): DataFolder {
  let store: Store | undefined;
  try {
    mkdirSync(folder, { recursive: true });
    const records = statSync(join(folder, "kavlo.db"), { throwIfNoEntry: false });
    if (hasKey(folder) && !records?.size) throw new CannotStart("noRecords", folder);
    store = new Store(folder);
    const vault = openVaultOf(store, folder);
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

function openVaultOf(store: Store, folder: string): Vault {
  const sealed = store.findSealed();
  if (!sealed && !hasKey(folder)) makeKey(folder);
  try {
    const vault = openVault(folder);
    if (sealed) vault.open(sealed);
    return vault;
  } catch (cause) {
    throw new CannotStart("noKey", folder, { cause });
  }
}

/** PAN and Aadhaar numbers lie here, so nobody else who uses the machine may read them. */
function closeToOthers(folder: string): void {
  chmodSync(folder, 0o700);
  // The vault's key and the messages are written like this from the start.
  for (const file of readdirSync(folder)) {
    if (file.startsWith("kavlo.db")) chmodSync(join(folder, file), 0o600);
  }
}
