import { randomUUID } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { app, safeStorage } from "electron";
import type { AuthenticatedUser } from "@/contract/auth";

/** What outlives the process. */
interface StoredSession {
  /** The same for as long as the app is installed, whoever signs in. */
  readonly deviceId: string;
  readonly refreshToken: string | null;
  /** Shown while the server is out of reach. */
  readonly cachedProfile: AuthenticatedUser | null;
}

const UNLOCK_TRIES = 5;

/** Keeps the session between two starts, encrypted by the system for this user. */
export class TokenStore {
  readonly #folder = app.getPath("userData");
  readonly #file = join(this.#folder, "session.bin");
  #session: StoredSession = { deviceId: randomUUID(), refreshToken: null, cachedProfile: null };
  #canWrite = false;
  /** Whether the next start still knows the session. */
  #isKept = true;

  /** Nothing of it is known before. */
  readonly loaded: Promise<void> = this.#load();
  /** While something is being written. */
  saving: Promise<void> | undefined;

  get deviceId(): string {
    return this.#session.deviceId;
  }
  getRefreshToken(): string | null {
    return this.#session.refreshToken;
  }
  setRefreshToken(refreshToken: string): void {
    this.#change({ refreshToken });
  }
  /** Begins another session. One that isn't kept ends with this run: only the device's id goes to the disk. */
  begin(refreshToken: string, isKept: boolean): void {
    this.#isKept = isKept;
    this.#change({ refreshToken });
  }
  getCachedProfile(): AuthenticatedUser | null {
    return this.#session.cachedProfile;
  }
  setCachedProfile(cachedProfile: AuthenticatedUser): void {
    this.#change({ cachedProfile });
  }

  clear(): void {
    // At once, so that whoever signs out and quits is signed out at the next start.
    if (this.#canWrite) this.#attempt(() => rmSync(this.#file, { force: true }));
    this.#change({ refreshToken: null, cachedProfile: null });
  }

  #change(part: Partial<StoredSession>): void {
    const session = { ...this.#session, ...part };
    this.#session = session;
    if (!this.#canWrite) return;
    const saving = Promise.resolve(this.saving)
      .then(() => this.#write(session))
      .finally(() => {
        if (this.saving === saving) this.saving = undefined;
      });
    this.saving = saving;
  }

  async #write(session: StoredSession): Promise<void> {
    try {
      const kept = this.#isKept ? session : { ...session, refreshToken: null, cachedProfile: null };
      const encrypted = await safeStorage.encryptStringAsync(JSON.stringify(kept));
      // A later change has its own turn, and what it took away must not come back.
      if (session !== this.#session) return;
      this.#attempt(() => {
        mkdirSync(this.#folder, { recursive: true });
        writeFileSync(`${this.#file}.new`, encrypted, { mode: 0o600 });
        renameSync(`${this.#file}.new`, this.#file);
      });
    } catch (error) {
      console.error("The session could not be encrypted.", error);
    }
  }

  /** A full disk costs the next start its session. Nobody is kept from signing in or out by it. */
  #attempt(write: () => void): void {
    try {
      write();
    } catch (error) {
      console.error("The session could not be stored.", error);
    }
  }

  async #load(): Promise<void> {
    await app.whenReady();
    this.#canWrite = await hasKeyStore();
    if (!this.#canWrite || !existsSync(this.#file)) return;
    for (let attempt = 1; attempt <= UNLOCK_TRIES; attempt++) {
      try {
        const { result } = await safeStorage.decryptStringAsync(readFileSync(this.#file));
        const { deviceId, refreshToken = null, cachedProfile = null } = JSON.parse(result);
        if (typeof deviceId === "string") this.#session = { deviceId, refreshToken, cachedProfile };
        return;
      } catch (error) {
        // Damaged, or of another user: the next change writes a new one.
        if (!String(error).includes("temporarily unavailable")) return;
        await wait(1000);
      }
    }
    // The key store stays locked: the file is good, so this run lives without it.
    this.#canWrite = false;
  }
}

async function hasKeyStore(): Promise<boolean> {
  if (!(await safeStorage.isAsyncEncryptionAvailable())) return false;
  // Without a key store Linux encrypts with a key that everybody knows.
  return process.platform !== "linux" || safeStorage.getSelectedStorageBackend() !== "basic_text";
}
