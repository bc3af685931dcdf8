import { randomUUID } from "node:crypto";
import { mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { isDeepStrictEqual } from "node:util";
import { io } from "socket.io-client";
import { afterAll } from "vitest";
import type { AuthenticatedUser } from "@/contract/auth";
import { GMAIL } from "@/contract/choices/emailAccounts";
import type { ChatSocketEvent } from "@/contract/liveEvents";
import { type Input, type OperationId, type Output, operationRegistry } from "@/contract/registry";
import type { RpcError, RpcResult } from "@/contract/rpc";
import type { StartSettings } from "./door/startSettings";
import { startServer } from "./server";
import { clockOver } from "./store/clock";

export const DEVICE = "7c9e6679-7425-40de-944b-e07fc1f90ae7";
export const ADMINISTRATOR = "review@kavlo.example";

/** Whatever a test does, it reaches nobody's real mailbox. */
const NO_MAIL_SERVER = { host: "127.0.0.1", port: 1, secure: false };

/** A refusal as the client sees it. */
export class Refused extends Error {
  constructor(
    readonly status: number,
    readonly error: RpcError,
  ) {
    super(`${error.code}: ${error.message}`);
  }
}

export type Call = <Id extends OperationId>(id: Id, input: Input<Id>) => Promise<Output<Id>>;

/** A mail with its lines as they were before they were broken to travel. */
const asWritten = (mail: string) =>
  mail
    .replace(/\r\n/g, "\n")
    .replace(/=\n|\n(?=[ \t])/g, "")
    .replace(/=3D/g, "=");

/** What somebody adds, with only that spelled out that the test is about. */
const storyOf = (call: Call) => ({
  client: (businessName: string, fields: Partial<Input<"clients.create">> = {}) =>
    call("clients.create", { businessName, legalName: businessName, businessEntity: "Trust", ...fields }),
});

/**
 * A server of its own for a test file, with a clock that the test moves and a way to read the messages sent.
 * It is started at the file's top level, and ends with the file.
 */
export async function startTestServer(settings: Partial<StartSettings> = {}) {
  const { dataFolder = mkdtempSync(join(tmpdir(), "kavlo-server-")) } = settings;
  let time = Date.parse("2027-01-05T04:00:00Z");
  const start = (port: number) =>
    startServer(
      {
        port,
        dataFolder,
        platformAdministrator: ADMINISTRATOR,
        portalAddress: "https://portal.kavlo.example",
        senderAddress: "no-reply@kavlo.example",
        mailHosts: new Map([GMAIL.imapHost, GMAIL.smtpHost].map((host) => [host, NO_MAIL_SERVER])),
        codesInTenMinutes: 5,
        accessTokenSeconds: 900,
        recipientsADay: 20_000,
        firmMegabytesADay: 20_000,
        contactMegabytesADay: 500,
        ...settings,
      },
      // Each look takes a moment, so that no two records are of the same instant.
      clockOver(() => time++),
    );
  const server = await start(0);
  afterAll(async () => {
    await server.close();
    rmSync(dataFolder, { recursive: true });
  });

  /** Calls as a client does, and insists that the answer is exactly what the contract promises. */
  const as =
    (token?: string): Call =>
    async (id, input) => {
      const { method, path, output } = operationRegistry.get(id)!;
      const entries = Object.entries(input as object).filter(
        ([, value]) => value !== undefined && value !== null,
      );
      const query = method === "GET" ? `?${new URLSearchParams(Object.fromEntries(entries))}` : "";
      const response = await fetch(server.address + path + query, {
        method,
        headers: { "content-type": "application/json", ...(token && { authorization: `Bearer ${token}` }) },
        body: method === "POST" ? JSON.stringify(input) : undefined,
      });
      const result = (await response.json()) as RpcResult<never>;
      if (!result.ok) throw new Refused(response.status, result.error);
      const promised = output.parse(result.data);
      if (!isDeepStrictEqual(promised, result.data)) {
        throw new Error(
          `${id} answered more than the contract has: ${JSON.stringify(result.data).slice(0, 500)}`,
        );
      }
      return result.data;
    };

  const lastMessages = (count: number) => {
    const folder = join(dataFolder, "outbox");
    const names = readdirSync(folder).sort().slice(-count);
    return names.map((name) => asWritten(readFileSync(join(folder, name), "utf8")));
  };
  const lastMessage = () => lastMessages(1)[0];
  const lastCode = () => lastMessage().match(/^Subject: (\d{6})/m)![1];

  async function signIn(identifier: string) {
    const identifierKind = identifier.includes("@") ? "email" : "mobile";
    const { challengeId } = await as()("auth.requestOtp", { identifierKind, identifier, deviceId: DEVICE });
    return as()("auth.verifyOtp", { challengeId, code: lastCode(), deviceId: DEVICE });
  }

  /** A client's contact, signed in to the portal. */
  async function openPortal(email: string) {
    const { challengeId } = await as()("clientAuth.requestOtp", { email, deviceId: DEVICE });
    const session = await as()("clientAuth.verifyOtp", { challengeId, code: lastCode(), deviceId: DEVICE });
    return { ...session, call: as(session.accessToken) };
  }

  /** A firm that waits for its review. */
  async function register(firmName: string, email: string) {
    const { challengeId } = await as()("organizations.registerRequestOtp", { email, deviceId: DEVICE });
    return as()("organizations.registerVerify", {
      challengeId,
      code: lastCode(),
      firmName,
      name: "Asha Rao",
      email,
      deviceId: DEVICE,
    });
  }

  /** A firm that is approved, with its owner's calls. */
  async function openFirm(firmName: string, email: string) {
    const owner = await register(firmName, email);
    // Without the administrator's sign-in, whose codes are few.
    const { server: records } = server.desk.store;
    records.write("firms", { ...records.get("firms", owner.user.tenantId!)!, status: "active" });
    const call = as(owner.accessToken);
    return { ...owner, email, call, ...storyOf(call) };
  }

  /** Somebody else of the same firm, signed in. */
  async function hire(owner: AuthenticatedUser, role: string, displayName: string, reportingTo?: string) {
    const firm = server.desk.store.firm(owner.tenantId!, { id: owner.id, now: server.desk.clock.now });
    const email = `${randomUUID()}@staff.example`;
    firm.write("staff", {
      id: randomUUID(),
      firmId: firm.id,
      email,
      mobile: null,
      displayName,
      roleId: firm.find("roles", { name: role })!.id,
      isOwner: false,
      status: "active",
      createdAt: server.desk.clock.now(),
      employee: {
        employeeCode: null,
        designation: "Associate",
        department: null,
        reportingTo: reportingTo ?? null,
        shift: null,
        joiningDate: null,
        profile: {},
      },
    });
    const { accessToken, user } = await signIn(email);
    const call = as(accessToken);
    return { user, email, accessToken, call, ...storyOf(call) };
  }

  /** Connects like an open window, once it is let in or sent away. */
  async function listen(token?: string) {
    const events: ChatSocketEvent[] = [];
    let reason: string | undefined;
    const socket = io(`${server.address}/chat`, {
      transports: ["websocket"],
      forceNew: true,
      auth: { token },
    });
    socket.on("event", (event) => events.push(event));
    await new Promise<void>((resolve, reject) => {
      socket.once("event", () => resolve());
      socket.on("disconnect", (given) => {
        reason = given;
        resolve();
      });
      socket.on("connect_error", reject);
    });
    return {
      heard: <T extends ChatSocketEvent["type"]>(type: T) =>
        events.filter((event): event is Extract<ChatSocketEvent, { type: T }> => event.type === type),
      endedBy: () => reason,
      close: () => socket.close(),
    };
  }

  return Object.assign(server, {
    as,
    signIn,
    openPortal,
    register,
    openFirm,
    hire,
    listen,
    lastMessage,
    lastMessages,
    lastCode,
    wait: (seconds: number) => {
      time += seconds * 1000;
    },
    /** Ends the server, and starts it again at the same address once `meanwhile` is over. */
    restart: async (meanwhile: () => Promise<unknown>) => {
      await server.close();
      try {
        await meanwhile();
      } finally {
        Object.assign(server, await start(Number(new URL(server.address).port)));
      }
    },
  });
}
