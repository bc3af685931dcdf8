import type { Server as HttpServer } from "node:http";
import type { Duplex } from "node:stream";
import type { UnrestrictedFirm } from "@server/store/firm";
import type { Store } from "@server/store/store";
import { restrictedTables, type TableName, tableOf, tablesWithVisibilityRule } from "@server/store/tables";
import { type DefaultEventsMap, type Namespace, Server } from "socket.io";
import { type LiveResource, SIGHT } from "@/contract/constants/liveResources";
import type { ChatSocketEvent, DesktopNotification } from "@/contract/liveEvents";
import { Authenticator, findSessionCaller } from "./authentication";
import type { ServerContext } from "./defineHandlers";
import { canSignIn } from "./rights";
import { endPortalSessionsWithoutAccess } from "./sessions";

/** Events are limited to one per interval, because each one makes all windows of the firm load data again. */
const CHANGE_EVENT_INTERVAL_MS = 2000;
const SESSION_CHECK_INTERVAL_MS = 60_000;

/** Changes in these tables, or in the setting "access_controls", may affect which records a staff member can see. */
const VISIBILITY_TABLES = [
  "staff",
  "roles",
  "permissionOverrides",
  ...tablesWithVisibilityRule.flatMap((name) => Object.keys(tableOf(name).visibility?.staffLinks ?? {})),
] as TableName[];

/** These tables determine which contacts can sign in to the client portal. */
const PORTAL_ACCESS_TABLES: readonly TableName[] = [
  "clients",
  "clientContacts",
  "clientGroupMembers",
  "clientGroupPortalContacts",
];

/** These tables determine who takes part in the group chats of clients. */
const GROUP_PARTICIPANT_TABLES: readonly TableName[] = [
  ...PORTAL_ACCESS_TABLES,
  "clientAssignees",
  "staff",
  "roles",
];

type ChangedResource = LiveResource | typeof SIGHT;
const listResources = (tables: Iterable<TableName>): ChangedResource[] =>
  [...tables].flatMap((name) => tableOf(name).resource ?? []);
/** The data that windows load again when a staff member may see more or fewer records than before. */
const VISIBILITY_RESOURCES: readonly ChangedResource[] = [...listResources(restrictedTables), SIGHT];

interface ServerEvents {
  event: (event: ChatSocketEvent) => void;
}
interface Connection {
  userId: string;
  sessionId: string;
}

/** Sends events to the connected windows. */
export class LiveEvents {
  readonly #io = new Server({ transports: ["websocket"], serveClient: false });
  /** Each window joins three socket.io rooms, named by the ids of its firm, its user and its session. */
  readonly #windows: Namespace<DefaultEventsMap, ServerEvents, DefaultEventsMap, Connection> =
    this.#io.of("/chat");
  readonly #connections = new Set<Duplex>();
  #sessionCheck: NodeJS.Timeout | undefined;
  /** The resources for which an event was sent within the last interval, and whether they have changed again since. */
  readonly #recentChanges = new Map<string, { hasNewChange: boolean; timer: NodeJS.Timeout }>();

  /** Called when staff members may see other records than before. */
  onVisibilityChange: (firmId: string) => void = () => {};

  constructor(private readonly store: Store) {}

  /** `onConnected` is called for each window whose user is signed in. */
  acceptConnections(
    http: HttpServer,
    context: ServerContext,
    onConnected: (firm: UnrestrictedFirm, userId: string) => void,
  ): void {
    http.on("upgrade", (_request, connection) => {
      this.#connections.add(connection);
      connection.once("close", () => this.#connections.delete(connection));
    });
    this.#io.attach(http);
    // Refuses connections outside "/chat", because they could stay open without signing in.
    this.#io.use((_socket, next) => next(new Error("Events are sent only in the namespace /chat.")));
    const authenticator = new Authenticator(context);
    this.#windows.on("connection", (socket) => {
      const staffCaller = authenticator.findCaller(`Bearer ${socket.handshake.auth.token}`);
      // Once disconnected, the app gets a new access token and connects again.
      if (!staffCaller || !("rights" in staffCaller)) {
        socket.disconnect(true);
        return;
      }
      const { firm, caller, sessionId } = staffCaller;
      const isFirst = !this.isOnline(caller.id);
      socket.data = { userId: caller.id, sessionId };
      socket.join([firm.id, caller.id, sessionId]);
      socket.emit("event", { type: "session.ready", onlineUserIds: [...this.#onlineUserIds(firm.id)] });
      if (isFirst) this.sendEvent(firm.id, { type: "presence.update", userId: caller.id, online: true });
      onConnected(firm, caller.id);
      socket.on("disconnect", () => {
        if (this.isOnline(caller.id)) return;
        this.sendEvent(firm.id, { type: "presence.update", userId: caller.id, online: false });
      });
    });
    this.#sessionCheck = setInterval(
      () => this.#disconnectExpiredSessions(context),
      SESSION_CHECK_INTERVAL_MS,
    );
    context.store.onChange = (firmId, changed) => {
      if (changed.has("staff")) this.#disconnectFormerStaff(context, firmId);
      if (PORTAL_ACCESS_TABLES.some((name) => changed.has(name)))
        this.store.afterCommit(() => endPortalSessionsWithoutAccess(context, firmId));
      const changesVisibility = VISIBILITY_TABLES.some((name) => changed.has(name));
      if (changesVisibility) this.onVisibilityChange(firmId);
      this.#sendChangeEvents(firmId, [
        ...listResources(changed),
        ...(changesVisibility ? VISIBILITY_RESOURCES : []),
        ...(GROUP_PARTICIPANT_TABLES.some((name) => changed.has(name)) ? (["chat"] as const) : []),
      ]);
    };
  }

  /**
   * Closes the network connections without socket.io's disconnect message, after which windows wouldn't reconnect
   * automatically.
   */
  close(): void {
    clearInterval(this.#sessionCheck);
    for (const { timer } of this.#recentChanges.values()) clearTimeout(timer);
    this.#io.engine.close();
    // `engine.close` waits for the other side, and a sleeping laptop never replies.
    for (const connection of this.#connections) connection.destroy();
  }

  /**
   * Sends an event to all windows of a firm, or of one or several users, by their ids. Inside a transaction, the event
   * is sent after the commit, and not at all after a rollback.
   */
  sendEvent(recipientIds: string | string[], event: ChatSocketEvent): void {
    // Without a recipient, socket.io would send the event to all connected windows.
    if (recipientIds.length > 0)
      this.store.afterCommit(() => this.#windows.to(recipientIds).emit("event", event));
  }

  sendNotification(userIds: string[], notification: DesktopNotification): void {
    this.sendEvent(userIds, { type: "notify", notification });
  }

  /**
   * Call this when a setting has changed which records staff members may see, so that their windows load the data
   * again.
   */
  sendVisibilityChange(firmId: string): void {
    this.onVisibilityChange(firmId);
    this.#sendChangeEvents(firmId, VISIBILITY_RESOURCES);
  }

  isOnline(userId: string): boolean {
    return this.#windows.adapter.rooms.has(userId);
  }

  /** Disconnects all windows of a user or of a session. */
  disconnect(userOrSessionId: string): void {
    this.#windows.in(userOrSessionId).disconnectSockets(true);
  }

  #onlineUserIds(firmId: string): Set<string> {
    const sockets = [...(this.#windows.adapter.rooms.get(firmId) ?? [])];
    return new Set(sockets.flatMap((id) => this.#windows.sockets.get(id)?.data.userId ?? []));
  }

  /** A window that sends no requests wouldn't notice that its session has expired. */
  #disconnectExpiredSessions(context: ServerContext): void {
    for (const { data } of this.#windows.sockets.values()) {
      const session = context.store.server.get("sessions", data.sessionId);
      if (!session || !findSessionCaller(context, session)) this.disconnect(data.sessionId);
    }
  }

  #disconnectFormerStaff({ store, clock }: ServerContext, firmId: string): void {
    const firm = store.firm(firmId, { id: null, now: clock.now });
    for (const userId of this.#onlineUserIds(firmId)) {
      const member = firm.get("staff", userId);
      if (!member || !canSignIn(member)) this.disconnect(userId);
    }
  }

  /**
   * Sends only one event for a resource that is listed several times. A second one would make windows load the same
   * data again.
   */
  #sendChangeEvents(firmId: string, resources: readonly ChangedResource[]): void {
    for (const resource of new Set(resources)) this.#sendChangeEvent(firmId, resource);
  }

  /** Sends an event immediately. All further changes within the interval cause a single event at its end. */
  #sendChangeEvent(firmId: string, resource: ChangedResource): void {
    const key = `${firmId} ${resource}`;
    const recentChange = this.#recentChanges.get(key);
    if (recentChange) {
      recentChange.hasNewChange = true;
      return;
    }
    this.sendEvent(firmId, { type: "data.changed", resource });
    const timer = setTimeout(() => {
      const hasNewChange = this.#recentChanges.get(key)?.hasNewChange;
      this.#recentChanges.delete(key);
      if (hasNewChange) this.#sendChangeEvent(firmId, resource);
    }, CHANGE_EVENT_INTERVAL_MS);
    this.#recentChanges.set(key, { hasNewChange: false, timer });
  }
}
