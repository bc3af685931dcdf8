import type { Server as HttpServer } from "node:http";
import type { Duplex } from "node:stream";
import type { WholeFirm } from "@server/store/firm";
import type { Store } from "@server/store/store";
import { partlySeenTables, sightedTables, type TableName, tableOf } from "@server/store/tables";
import { type DefaultEventsMap, type Namespace, Server } from "socket.io";
import { type LiveResource, SIGHT } from "@/contract/choices/liveResources";
import type { ChatSocketEvent, DesktopNotification } from "@/contract/liveEvents";
import type { Desk } from "./answers";
import { Callers, holderOf } from "./callers";
import { maySignIn } from "./rights";
import { endClosedPortals } from "./sessions";

/** Every window that hears of a change loads again what it shows. */
const ONE_CHANGE_IN_MS = 2000;
const SESSIONS_CHECKED_EACH_MS = 60_000;

/** Who sees which records follows from these, and from one setting. */
const GIVE_SIGHT = [
  "staff",
  "roles",
  "permissionOverrides",
  ...sightedTables.flatMap((name) => Object.keys(tableOf(name).sight?.through ?? {})),
] as TableName[];

/** To whom the client portal opens follows from these. */
const OPEN_PORTAL: readonly TableName[] = [
  "clients",
  "clientContacts",
  "clientGroupMembers",
  "clientGroupPortalContacts",
];

/** Who takes part in clients' groups follows from these. */
const MAKE_GROUPS: readonly TableName[] = [...OPEN_PORTAL, "clientAssignees", "staff", "roles"];

type Told = LiveResource | typeof SIGHT;
const resourcesOf = (tables: Iterable<TableName>): Told[] =>
  [...tables].flatMap((name) => tableOf(name).resource ?? []);
/** What members may see more or less of when somebody's sight changes. */
const SIGHTED: readonly Told[] = [...resourcesOf(partlySeenTables), SIGHT];

interface ServerEvents {
  event: (event: ChatSocketEvent) => void;
}
interface Connection {
  userId: string;
  sessionId: string;
}

/** The windows that are connected, and what they are told. */
export class Live {
  readonly #io = new Server({ transports: ["websocket"], serveClient: false });
  /** Each window is in three rooms, named by the ids of its firm, its member and its sign-in. */
  readonly #windows: Namespace<DefaultEventsMap, ServerEvents, DefaultEventsMap, Connection> =
    this.#io.of("/chat");
  readonly #connections = new Set<Duplex>();
  #watch: NodeJS.Timeout | undefined;
  /** Changes that were told a moment ago, and whether there have been more since. */
  readonly #told = new Map<string, { again: boolean; timer: NodeJS.Timeout }>();

  /** Called when members may see other records than before. */
  onSight: (firmId: string) => void = () => {};

  constructor(private readonly store: Store) {}

  /** `greet` is called for each window that comes, after it was let in. */
  open(http: HttpServer, desk: Desk, greet: (firm: WholeFirm, userId: string) => void): void {
    http.on("upgrade", (_request, connection) => {
      this.#connections.add(connection);
      connection.once("close", () => this.#connections.delete(connection));
    });
    this.#io.attach(http);
    // Strangers could stay here as long as they like.
    this.#io.use((_socket, next) => next(new Error("Nothing is told here.")));
    const callers = new Callers(desk);
    this.#windows.on("connection", (socket) => {
      const member = callers.find(`Bearer ${socket.handshake.auth.token}`);
      // Not refused at the door: only a window that was let in and sent away gets a new token and comes back.
      if (!member || !("rights" in member)) {
        socket.disconnect(true);
        return;
      }
      const { firm, caller, sessionId } = member;
      const isFirst = !this.isOnline(caller.id);
      socket.data = { userId: caller.id, sessionId };
      socket.join([firm.id, caller.id, sessionId]);
      socket.emit("event", { type: "session.ready", onlineUserIds: [...this.#online(firm.id)] });
      if (isFirst) this.tell(firm.id, { type: "presence.update", userId: caller.id, online: true });
      greet(firm, caller.id);
      socket.on("disconnect", () => {
        if (this.isOnline(caller.id)) return;
        this.tell(firm.id, { type: "presence.update", userId: caller.id, online: false });
      });
    });
    this.#watch = setInterval(() => this.#endSpentSessions(desk), SESSIONS_CHECKED_EACH_MS);
    desk.store.onChange = (firmId, changed) => {
      if (changed.has("staff")) this.#sendFormerStaffAway(desk, firmId);
      if (OPEN_PORTAL.some((name) => changed.has(name)))
        this.store.afterCommit(() => endClosedPortals(desk, firmId));
      const givesSight = GIVE_SIGHT.some((name) => changed.has(name));
      if (givesSight) this.onSight(firmId);
      this.#tellOfChanges(firmId, [
        ...resourcesOf(changed),
        ...(givesSight ? SIGHTED : []),
        ...(MAKE_GROUPS.some((name) => changed.has(name)) ? (["chat"] as const) : []),
      ]);
    };
  }

  /** Closes the connections themselves, so that the windows come back on their own when the server does. */
  close(): void {
    clearInterval(this.#watch);
    for (const { timer } of this.#told.values()) clearTimeout(timer);
    this.#io.engine.close();
    // A laptop that sleeps would never answer the farewell.
    for (const connection of this.#connections) connection.destroy();
  }

  /** Tells every window of a firm, of a member, or of several members, unless what it tells of is undone. */
  tell(to: string | string[], event: ChatSocketEvent): void {
    // Without a room it would go to all there are.
    if (to.length > 0) this.store.afterCommit(() => this.#windows.to(to).emit("event", event));
  }

  /** Shows members a notification on their desktops. */
  notify(userIds: string[], notification: DesktopNotification): void {
    this.tell(userIds, { type: "notify", notification });
  }

  /** Members may see other records from now on. Windows keep what they have read until they are told. */
  tellOfSight(firmId: string): void {
    this.onSight(firmId);
    this.#tellOfChanges(firmId, SIGHTED);
  }

  isOnline(userId: string): boolean {
    return this.#windows.adapter.rooms.has(userId);
  }

  /** Ends the connections of a member or of one sign-in. */
  disconnect(id: string): void {
    this.#windows.in(id).disconnectSockets(true);
  }

  #online(firmId: string): Set<string> {
    const sockets = [...(this.#windows.adapter.rooms.get(firmId) ?? [])];
    return new Set(sockets.flatMap((id) => this.#windows.sockets.get(id)?.data.userId ?? []));
  }

  /** A window that asks for nothing would never learn that its session ran out. */
  #endSpentSessions(desk: Desk): void {
    for (const { data } of this.#windows.sockets.values()) {
      const session = desk.store.server.get("sessions", data.sessionId);
      if (!session || !holderOf(desk, session)) this.disconnect(data.sessionId);
    }
  }

  #sendFormerStaffAway({ store, clock }: Desk, firmId: string): void {
    const firm = store.firm(firmId, { id: null, now: clock.now });
    for (const userId of this.#online(firmId)) {
      const member = firm.get("staff", userId);
      if (!member || !maySignIn(member)) this.disconnect(userId);
    }
  }

  /** Each once, whatever it follows from: a window would load the same again after two seconds. */
  #tellOfChanges(firmId: string, resources: readonly Told[]): void {
    for (const resource of new Set(resources)) this.#tellOfChange(firmId, resource);
  }

  /** The first change is told at once, and what follows within two seconds as one more. */
  #tellOfChange(firmId: string, resource: Told): void {
    const key = `${firmId} ${resource}`;
    const told = this.#told.get(key);
    if (told) {
      told.again = true;
      return;
    }
    this.tell(firmId, { type: "data.changed", resource });
    const timer = setTimeout(() => {
      const isStale = this.#told.get(key)?.again;
      this.#told.delete(key);
      if (isStale) this.#tellOfChange(firmId, resource);
    }, ONE_CHANGE_IN_MS);
    this.#told.set(key, { again: false, timer });
  }
}
