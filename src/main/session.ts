import type { AuthenticatedUser } from "@/contract/auth";
import type { Output } from "@/contract/registry";
import { type HttpClient, HttpClientError } from "./httpClient";
import { getMainWindow, sendToRenderer } from "./mainWindow";
import type { TokenStore } from "./tokenStore";

interface AuthSessionOptions {
  tokenStore: TokenStore;
  http: () => HttpClient;
  /** Stops what ran for the user and forgets what was kept for him. */
  onSessionEnded: () => void;
}

/** The sign-in. The host alone holds its tokens. */
export class AuthSession {
  #accessToken: string | null = null;
  #refreshing: Promise<string | null> | undefined;
  /** A new one with each sign-in and sign-out. */
  #signIn = Symbol();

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

  /** Tells later whether the same sign-in is still on. What was asked before another one changes nothing in it. */
  watch(): () => boolean {
    const signIn = this.#signIn;
    return () => signIn === this.#signIn;
  }

  /** Takes a new sign-in. Without `isKept` it ends with this run of the app. */
  setSession(accessToken: string, refreshToken: string, isKept = true): void {
    // An earlier session may have been lost without an end. What it left behind isn't for this user.
    this.options.onSessionEnded();
    this.#startAnew(accessToken);
    this.options.tokenStore.begin(refreshToken, isKept);
  }

  /** A new access token, or null. */
  refreshAccessToken(): Promise<string | null> {
    return this.renewAccessToken().catch(() => null);
  }

  /**
   * A new access token, or null once the session has ended. Fails with the server's reason, which may pass: its disk is
   * full. Whoever asks meanwhile gets the same answer.
   */
  renewAccessToken(refused = this.#accessToken): Promise<string | null> {
    // Somebody else's request met the expired token first.
    if (this.#accessToken && refused !== this.#accessToken) return Promise.resolve(this.#accessToken);
    if (!this.#refreshing) {
      const refreshing = this.#doRefresh().finally(() => {
        if (this.#refreshing === refreshing) this.#refreshing = undefined;
      });
      this.#refreshing = refreshing;
    }
    return this.#refreshing;
  }

  /** Ends the session here at once, then tells the server, which refuses all that comes later than `unfinished`. */
  async logout(unfinished?: Promise<unknown>): Promise<void> {
    const refreshToken = this.options.tokenStore.getRefreshToken();
    this.#clearLocalSession();
    if (!refreshToken) return;
    await unfinished;
    try {
      await this.options.http().post("/v1/auth/logout", { refreshToken });
    } catch {
      // Out of reach: there the session ends by itself.
    }
  }

  async #doRefresh(): Promise<string | null> {
    const { tokenStore, http } = this.options;
    const refreshToken = tokenStore.getRefreshToken();
    if (!refreshToken) return null;
    const isSameSession = this.watch();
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

  #startAnew(accessToken: string | null): void {
    this.#accessToken = accessToken;
    this.#refreshing = undefined;
    this.#signIn = Symbol();
  }

  #clearLocalSession(): void {
    this.#startAnew(null);
    this.options.tokenStore.clear();
    this.options.onSessionEnded();
    sendToRenderer(getMainWindow(), "session:changed", { authenticated: false });
  }
}
