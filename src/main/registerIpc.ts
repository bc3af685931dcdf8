import { app, powerMonitor } from "electron";
import { apiAddress } from "./apiAddress";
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

/** Where SQLite's native code doesn't run there is no local store, and all else works. */
function openLocalStore(): SyncDb | undefined {
  try {
    return openSyncDb();
  } catch {
    // It has said why.
  }
}

/** Joins what speaks with the API server. */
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
    baseUrl: apiAddress,
    getAccessToken: () => authSession.getAccessToken(),
    renewAccessToken: (refused) => authSession.renewAccessToken(refused),
    watchSession: () => authSession.watch(),
  });
  const chatSocket = new ChatSocketClient({ baseUrl: apiAddress, session: authSession });
  powerMonitor.on("resume", () => chatSocket.wake());
  const changes = registerRpcHandler({
    http,
    session: authSession,
    loaded: tokenStore.loaded,
    onMemberKnown: (accessToken) => chatSocket.start(accessToken),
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
  registerSyncHandler({ engine: syncEngine, session: authSession, loaded: tokenStore.loaded });

  app.on("will-quit", (event) => {
    // The window may have sent its last change while it closed.
    const unfinished = tokenStore.saving ? [...changes.running, tokenStore.saving] : [...changes.running];
    if (unfinished.length === 0) return;
    event.preventDefault();
    // Whoever has started the app again meanwhile goes on.
    Promise.all(unfinished).finally(() => getMainWindow() ?? app.quit());
  });
  return { authSession, syncEngine, allChangesMade: changes.allMade };
}
