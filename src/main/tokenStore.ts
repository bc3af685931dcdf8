import { randomUUID } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { app, safeStorage } from "electron";
import type { AuthenticatedUser } from "@/contract/auth";

interface StoredSession {
  /** Identifies this installation, whoever signs in. */
  readonly deviceId: string;
  readonly refreshToken: string | null;
  /** Shown while the server can't be reached. */
  readonly cachedProfile: AuthenticatedUser | null;
}

const MAX_DECRYPT_ATTEMPTS = 5;

/** Stores the session between two runs of the app, encrypted by the operating system. */
export class TokenStore {
  readonly #folder = app.getPath("userData");
  readonly #file = join(this.#folder, "session.bin");
  #session: StoredSession = { deviceId: randomUUID(), refreshToken: null, cachedProfile: null };
  #canWrite = false;
  /** Whether the user stays signed in at the next start. */
  #isPersistent = true;

  /** Resolves when the session file has been read. The session is unknown before. */
  readonly whenLoaded: Promise<void> = this.#loadSession();
  runningWrite: Promise<void> | undefined;

  get deviceId(): string {
    return this.#session.deviceId;
  }
  getRefreshToken(): string | null {
    return this.#session.refreshToken;
  }
  setRefreshToken(refreshToken: string): void {
    this.#updateSession({ refreshToken });
  }
  /** Starts another session. Unless `isPersistent`, only the device id is written to the disk. */
  startSession(refreshToken: string, isPersistent: boolean): void {
    this.#isPersistent = isPersistent;
    this.#updateSession({ refreshToken });
  }
  getCachedProfile(): AuthenticatedUser | null {
    return this.#session.cachedProfile;
  }
  setCachedProfile(cachedProfile: AuthenticatedUser): void {
    this.#updateSession({ cachedProfile });
  }

  clear(): void {
    // Deletes the file at once, because the app may quit before the next write.
    if (this.#canWrite) this.#tryToWrite(() => rmSync(this.#file, { force: true }));
    this.#updateSession({ refreshToken: null, cachedProfile: null });
  }

  #updateSession(changedFields: Partial<StoredSession>): void {
    const session = { ...this.#session, ...changedFields };
    this.#session = session;
    if (!this.#canWrite) return;
    const runningWrite = Promise.resolve(this.runningWrite)
      .then(() => this.#writeSession(session))
      .finally(() => {
        if (this.runningWrite === runningWrite) this.runningWrite = undefined;
      });
    this.runningWrite = runningWrite;
  }

  async #writeSession(session: StoredSession): Promise<void> {
    try {
      const stored = this.#isPersistent ? session : { ...session, refreshToken: null, cachedProfile: null };
      const encrypted = await safeStorage.encryptStringAsync(JSON.stringify(stored));
      // The session has changed meanwhile. The next write stores it, and this one would restore deleted tokens.
      if (session !== this.#session) return;
      this.#tryToWrite(() => {
        mkdirSync(this.#folder, { recursive: true });
        writeFileSync(`${this.#file}.new`, encrypted, { mode: 0o600 });
        renameSync(`${this.#file}.new`, this.#file);
      });
    } catch (error) {
      console.error("The session could not be encrypted.", error);
    }
  }

  /** Logs errors instead of throwing them: a full disk must not keep users from signing in or out. */
  #tryToWrite(write: () => void): void {
    try {
      write();
    } catch (error) {
      console.error("The session could not be stored.", error);
    }
  }

  async #loadSession(): Promise<void> {
    await app.whenReady();
    this.#canWrite = await hasSecureKeyStore();
    if (!this.#canWrite || !existsSync(this.#file)) return;
    for (let attempt = 1; attempt <= MAX_DECRYPT_ATTEMPTS; attempt++) {
      try {
        const { result } = await safeStorage.decryptStringAsync(readFileSync(this.#file));
        const { deviceId, refreshToken = null, cachedProfile = null } = JSON.parse(result);
        if (typeof deviceId === "string") this.#session = { deviceId, refreshToken, cachedProfile };
        return;
      } catch (error) {
        // The file is damaged or belongs to another user. The next change replaces it.
        if (!String(error).includes("temporarily unavailable")) return;
        await wait(1000);
      }
    }
    // The key store is still locked. The file is valid, so this run doesn't overwrite it.
    this.#canWrite = false;
  }
}

async function hasSecureKeyStore(): Promise<boolean> {
  if (!(await safeStorage.isAsyncEncryptionAvailable())) return false;
  // "basic_text" means that Linux has no key store and encrypts with a publicly known key.
  return process.platform !== "linux" || safeStorage.getSelectedStorageBackend() !== "basic_text";
}
