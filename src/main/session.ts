import type { AuthenticatedUser } from "@/contract/auth";
import type { Output } from "@/contract/registry";
import { type HttpClient, HttpClientError } from "./httpClient";
import { getMainWindow, sendToRenderer } from "./mainWindow";
import type { TokenStore } from "./tokenStore";

interface AuthSessionOptions {
  tokenStore: TokenStore;
  http: () => HttpClient;
  /**
   * Called when a session ends, and before each new one. It must stop and delete everything that belongs to the
   * user.
   */
  onSessionEnded: () => void;
}

/** The session of the signed-in user. The page never gets its tokens. */
export class AuthSession {
  #accessToken: string | null = null;
  #runningRefresh: Promise<string | null> | undefined;
  /** A new value at each sign-in and sign-out. */
  #sessionMarker = Symbol();

  constructor(private readonly options: AuthSessionOptions) {}

  get deviceId(): string {
    return this.options.tokenStore.deviceId;
  }
  get isAuthenticated(): boolean {
    return this.#accessToken !== null || this.options.tokenStore.getRefreshToken() !== null;
  }
  getAccessToken(): string | null {
    return this.#accessToken;
  }
  getCachedProfile(): AuthenticatedUser | null {
    return this.options.tokenStore.getCachedProfile();
  }
  setCachedProfile(profile: AuthenticatedUser): void {
    this.options.tokenStore.setCachedProfile(profile);
  }

  /**
   * Returns a function that later tells whether the session is still the same. Answers to an earlier session must
   * not change a later one.
   */
  createSessionCheck(): () => boolean {
    const marker = this.#sessionMarker;
    return () => marker === this.#sessionMarker;
  }

  /** Starts a session. Unless `isPersistent`, it ends when the app quits. */
  setSession(accessToken: string, refreshToken: string, isPersistent = true): void {
    // If the last session ended because the app quit, its user's data is still here.
    this.options.onSessionEnded();
    this.#resetSession(accessToken);
    this.options.tokenStore.startSession(refreshToken, isPersistent);
  }

  /** Like `renewAccessToken()`, but resolves to null after every failure. */
  refreshAccessToken(): Promise<string | null> {
    return this.renewAccessToken().catch(() => null);
  }

  /**
   * Resolves to null when the session has ended. Throws after other failures, which may be temporary. Simultaneous
   * calls share one request.
   */
  renewAccessToken(refusedToken = this.#accessToken): Promise<string | null> {
    // Another request has already replaced the refused token.
    if (this.#accessToken && refusedToken !== this.#accessToken) return Promise.resolve(this.#accessToken);
    if (!this.#runningRefresh) {
      const runningRefresh = this.#doRefresh().finally(() => {
        if (this.#runningRefresh === runningRefresh) this.#runningRefresh = undefined;
      });
      this.#runningRefresh = runningRefresh;
    }
    return this.#runningRefresh;
  }

  /**
   * Signs out on this computer at once. The server is told after `pendingChanges`, because it refuses changes of
   * an ended session.
   */
  async logout(pendingChanges?: Promise<unknown>): Promise<void> {
    const refreshToken = this.options.tokenStore.getRefreshToken();
    this.#clearLocalSession();
    if (!refreshToken) return;
    await pendingChanges;
    try {
      await this.options.http().post("/v1/auth/logout", { refreshToken });
    } catch {
      // The server can't be reached. The session expires there by itself.
    }
  }

  async #doRefresh(): Promise<string | null> {
    const { tokenStore, http } = this.options;
    const refreshToken = tokenStore.getRefreshToken();
    if (!refreshToken) return null;
    const isSameSession = this.createSessionCheck();
    try {
      const tokens = await http().post<Output<"auth.refresh">>("/v1/auth/refresh", { refreshToken });
      if (!isSameSession()) return null;
      this.#accessToken = tokens.accessToken;
      tokenStore.setRefreshToken(tokens.refreshToken);
      return tokens.accessToken;
    } catch (error) {
      const isRefused = error instanceof HttpClientError && error.error.code === "unauthenticated";
      if (!isRefused) throw error;
      if (isSameSession()) this.#clearLocalSession();
      return null;
    }
  }

  #resetSession(accessToken: string | null): void {
    this.#accessToken = accessToken;
    this.#runningRefresh = undefined;
    this.#sessionMarker = Symbol();
  }

  #clearLocalSession(): void {
    this.#resetSession(null);
    this.options.tokenStore.clear();
    this.options.onSessionEnded();
    sendToRenderer(getMainWindow(), "session:changed", { authenticated: false });
  }
}
