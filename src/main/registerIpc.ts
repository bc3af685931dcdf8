import { app, powerMonitor } from "electron";
import { apiUrl } from "./apiUrl";
import { ChatSocketClient } from "./chatSocket";
import { registerRpcHandler } from "./dispatcher";
import { HttpClient } from "./httpClient";
import { getMainWindow, sendToRenderer } from "./mainWindow";
import { dismissNotifications } from "./notifications";
import { AuthSession } from "./session";
import { openSyncDb, type SyncDb } from "./sync/syncDb";
import { SyncEngine } from "./sync/syncEngine";
import { registerSyncHandler } from "./sync/syncHandler";
import { TokenStore } from "./tokenStore";

/** Undefined where SQLite's native code can't be loaded. The rest of the app works without the local store. */
function openLocalStore(): SyncDb | undefined {
  try {
    return openSyncDb();
  } catch {
    // `openSyncDb` has logged the error.
  }
}

/** Creates everything that communicates with the API server. */
export function registerIpc() {
  const tokenStore = new TokenStore();
  const authSession = new AuthSession({
    tokenStore,
    http: () => http,
    onSessionEnded: () => {
      chatSocket.stop();
      dismissNotifications();
      syncEngine?.clearLocalCache();
    },
  });
  const http = new HttpClient({
    baseUrl: apiUrl,
    getAccessToken: () => authSession.getAccessToken(),
    renewAccessToken: (refusedToken) => authSession.renewAccessToken(refusedToken),
    createSessionCheck: () => authSession.createSessionCheck(),
  });
  const chatSocket = new ChatSocketClient({ baseUrl: apiUrl, session: authSession });
  powerMonitor.on("resume", () => chatSocket.reconnect());
  const changes = registerRpcHandler({
    http,
    session: authSession,
    whenLoaded: tokenStore.whenLoaded,
    startLiveConnection: (accessToken) => chatSocket.start(accessToken),
  });
  const db = openLocalStore();
  const syncEngine =
    db &&
    new SyncEngine({
      db,
      http,
      getDeviceId: () => authSession.deviceId,
      onActivity: (activity) => sendToRenderer(getMainWindow(), "sync:activity", activity),
    });
  registerSyncHandler({ engine: syncEngine, session: authSession, whenLoaded: tokenStore.whenLoaded });

  app.on("will-quit", (event) => {
    // The page may have sent changes while its window was closing. The app waits for the answers.
    const unfinished = tokenStore.runningWrite
      ? [...changes.running, tokenStore.runningWrite]
      : [...changes.running];
    if (unfinished.length === 0) return;
    event.preventDefault();
    // The user may have opened the app again in the meantime.
    Promise.all(unfinished).finally(() => getMainWindow() ?? app.quit());
  });
  return { authSession, syncEngine, waitForChanges: changes.waitForChanges };
}
