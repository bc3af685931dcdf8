import { chmodSync, mkdirSync, readdirSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { runningFilePath, StartupError, toStartupError } from "./startupErrors";
import { Store } from "./store";
import { createVaultKey, hasVaultKey, openVault, renameOldVaultKey, type Vault } from "./vault";

export interface FolderSettings {
  dataFolder: string;
  port: number;
  /** Whether to continue with a new key if the folder's key is lost. The stored passwords are lost with it. */
  withoutKey?: boolean;
}

interface DataFolder {
  store: Store;
  vault: Vault;
  close: () => void;
}

/**
 * Throws a `StartupError` if the folder is damaged or another server uses it. A lost key is replaced only with
 * `withoutKey`.
 */
export function openDataFolder({ dataFolder: folder, port, withoutKey }: FolderSettings): DataFolder {
  let store: Store | undefined;
  try {
    mkdirSync(folder, { recursive: true });
    const databaseFile = statSync(join(folder, "kavlo.db"), { throwIfNoEntry: false });
    if (hasVaultKey(folder) && !databaseFile?.size) throw new StartupError("noRecords", folder);
    store = new Store(folder);
    const vault = openOrCreateVault(store, folder, withoutKey);
    writeFileSync(runningFilePath(folder), `port ${port}, process ${process.pid}`, { mode: 0o600 });
    restrictFilePermissions(folder);
    const close = () => {
      // With `force`, there is no error if the file has already been deleted.
      rmSync(runningFilePath(folder), { force: true });
      store?.close();
    };
    return { store, vault, close };
  } catch (error) {
    store?.close();
    throw toStartupError(error, folder);
  }
}

function openOrCreateVault(store: Store, folder: string, withoutKey = false): Vault {
  const encryptedText = store.findEncryptedText();
  if (!encryptedText && !hasVaultKey(folder)) createVaultKey(folder);
  const vault = hasVaultKey(folder) ? openVault(folder) : undefined;
  if (vault && (!encryptedText || canDecrypt(vault, encryptedText))) return vault;
  if (!withoutKey) throw new StartupError("noKey", folder);
  replaceLostKey(store, folder);
  return openVault(folder);
}

function canDecrypt(vault: Vault, encryptedText: string): boolean {
  try {
    vault.decrypt(encryptedText);
    return true;
  } catch {
    return false;
  }
}

/**
 * Clears the passwords that only the lost key can decrypt. The database is copied first, and a key that doesn't fit is
 * kept under another name, because it may belong to another folder.
 */
function replaceLostKey(store: Store, folder: string): void {
  const copyName = `kavlo.db-before-${new Date().toISOString().replace(/\D/g, "")}`;
  store.copyDatabaseTo(join(folder, copyName));
  renameOldVaultKey(folder);
  const count = store.clearEncryptedTexts();
  createVaultKey(folder);
  console.error(
    `The key vault.key was lost. The server has created a new one, and deleted ${count} ${count === 1 ? "password" : "passwords"} that only the lost key could decrypt. If you find the key, put it back together with ${copyName}, a copy of the database that still contains them.`,
  );
}

/** The folder contains PAN and Aadhaar numbers, so other users of the computer must not be able to read it. */
function restrictFilePermissions(folder: string): void {
  chmodSync(folder, 0o700);
  // Only for the database files: all others already get the right permissions when they are created.
  for (const file of readdirSync(folder)) {
    if (file.startsWith("kavlo.db")) chmodSync(join(folder, file), 0o600);
  }
}
