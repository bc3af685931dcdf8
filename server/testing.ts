import { randomUUID } from "node:crypto";
import { mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { isDeepStrictEqual } from "node:util";
import { io } from "socket.io-client";
import { afterAll } from "vitest";
import type { AuthenticatedUser } from "@/contract/auth";
import { GMAIL } from "@/contract/constants/emailAccounts";
import type { ChatSocketEvent } from "@/contract/liveEvents";
import { type Input, type OperationId, type Output, operationRegistry } from "@/contract/registry";
import type { RpcError, RpcResult } from "@/contract/rpc";
import type { StartSettings } from "./api/startSettings";
import { startServer } from "./server";
import { createClock } from "./store/clock";

export const DEVICE_ID = "7c9e6679-7425-40de-944b-e07fc1f90ae7";
export const ADMINISTRATOR_EMAIL = "review@kavlo.example";

/** Keeps tests from connecting to real mail servers. */
const UNREACHABLE_MAIL_SERVER = { host: "127.0.0.1", port: 1, secure: false };

/** A refusal, as the app receives it. */
export class RefusedCall extends Error {
  constructor(
    readonly status: number,
    readonly error: RpcError,
  ) {
    super(`${error.code}: ${error.message}`);
  }
}

export type ApiCall = <Id extends OperationId>(id: Id, input: Input<Id>) => Promise<Output<Id>>;

/** Joins the lines that were broken for sending, and decodes "=3D". */
const unfoldMail = (mail: string) =>
  mail
    .replace(/\r\n/g, "\n")
    .replace(/=\n|\n(?=[ \t])/g, "")
    .replace(/=3D/g, "=");

/** Calls that fill in the required fields, so that a test contains only the values that it is about. */
const createShortcuts = (call: ApiCall) => ({
  client: (businessName: string, fields: Partial<Input<"clients.create">> = {}) =>
    call("clients.create", { businessName, legalName: businessName, businessEntity: "Trust", ...fields }),
});

/**
 * Starts a server for one test file, with a clock that the test can advance and access to the sent mails. Call this at
 * the file's top level. The server stops after the file's last test.
 */
export async function startTestServer(settings: Partial<StartSettings> = {}) {
  const { dataFolder = mkdtempSync(join(tmpdir(), "kavlo-server-")) } = settings;
  let time = Date.parse("2027-01-05T04:00:00Z");
  const start = async (port: number) => {
    const server = await startServer(
      {
        port,
        dataFolder,
        platformAdministrator: ADMINISTRATOR_EMAIL,
        portalAddress: "https://portal.kavlo.example",
        senderAddress: "no-reply@kavlo.example",
        mailHosts: new Map([GMAIL.imapHost, GMAIL.smtpHost].map((host) => [host, UNREACHABLE_MAIL_SERVER])),
        codesInTenMinutes: 5,
        accessTokenSeconds: 900,
        recipientsADay: 20_000,
        firmMegabytesADay: 20_000,
        contactMegabytesADay: 500,
        ...settings,
      },
      // Each call advances the clock by a millisecond, so that no two records have the same timestamp.
      createClock(() => time++),
    );
    // Waiting until the disk has written each change would take most of the time of many tests.
    server.context.store.prepare("PRAGMA synchronous = OFF").run();
    return server;
  };
  const server = await start(0);
  afterAll(async () => {
    await server.close();
    rmSync(dataFolder, { recursive: true });
  });

  /** Calls the API like the app does. Throws if the answer contains more than the contract allows. */
  const callAs =
    (token?: string): ApiCall =>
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
      if (!result.ok) throw new RefusedCall(response.status, result.error);
      const parsed = output.parse(result.data);
      if (!isDeepStrictEqual(parsed, result.data)) {
        throw new Error(
          `The answer to ${id} has fields that the contract lacks: ${JSON.stringify(result.data).slice(0, 500)}`,
        );
      }
      return result.data;
    };

  const lastMessages = (count: number) => {
    const folder = join(dataFolder, "outbox");
    const names = readdirSync(folder).sort().slice(-count);
    return names.map((name) => unfoldMail(readFileSync(join(folder, name), "utf8")));
  };
  const lastMessage = () => lastMessages(1)[0];
  const lastCode = () => lastMessage().match(/^Subject: (\d{6})/m)![1];

  async function signIn(identifier: string) {
    const identifierKind = identifier.includes("@") ? "email" : "mobile";
    const { challengeId } = await callAs()("auth.requestOtp", {
      identifierKind,
      identifier,
      deviceId: DEVICE_ID,
    });
    return callAs()("auth.verifyOtp", { challengeId, code: lastCode(), deviceId: DEVICE_ID });
  }

  /** Signs a client's contact in to the portal. */
  async function openPortal(email: string) {
    const { challengeId } = await callAs()("clientAuth.requestOtp", { email, deviceId: DEVICE_ID });
    const session = await callAs()("clientAuth.verifyOtp", {
      challengeId,
      code: lastCode(),
      deviceId: DEVICE_ID,
    });
    return { ...session, call: callAs(session.accessToken) };
  }

  /** Registers a firm, which isn't approved yet. */
  async function registerFirm(firmName: string, email: string) {
    const { challengeId } = await callAs()("organizations.registerRequestOtp", {
      email,
      deviceId: DEVICE_ID,
    });
    return callAs()("organizations.registerVerify", {
      challengeId,
      code: lastCode(),
      firmName,
      name: "Asha Rao",
      email,
      deviceId: DEVICE_ID,
    });
  }

  /** Registers and approves a firm. Returns its owner's calls. */
  async function openFirm(firmName: string, email: string) {
    const owner = await registerFirm(firmName, email);
    // Approved without a platform administrator, who can request only a few sign-in codes.
    const { server: records } = server.context.store;
    records.write("firms", { ...records.get("firms", owner.user.tenantId!)!, status: "active" });
    const call = callAs(owner.accessToken);
    return { ...owner, email, call, ...createShortcuts(call) };
  }

  /** Adds a staff member to the owner's firm and signs them in. */
  async function hire(owner: AuthenticatedUser, role: string, displayName: string, reportingTo?: string) {
    const firm = server.context.store.firm(owner.tenantId!, { id: owner.id, now: server.context.clock.now });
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
      createdAt: server.context.clock.now(),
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
    const call = callAs(accessToken);
    return { user, email, accessToken, call, ...createShortcuts(call) };
  }

  /** Connects like an open window. Resolves when the server has accepted or disconnected it. */
  async function connectWindow(token?: string) {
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
      socket.on("disconnect", (newReason) => {
        reason = newReason;
        resolve();
      });
      socket.on("connect_error", reject);
    });
    return {
      receivedEvents: <T extends ChatSocketEvent["type"]>(type: T) =>
        events.filter((event): event is Extract<ChatSocketEvent, { type: T }> => event.type === type),
      disconnectReason: () => reason,
      close: () => socket.close(),
    };
  }

  return Object.assign(server, {
    callAs,
    signIn,
    openPortal,
    registerFirm,
    openFirm,
    hire,
    connectWindow,
    lastMessage,
    lastMessages,
    lastCode,
    advanceClock: (seconds: number) => {
      time += seconds * 1000;
    },
    /** Stops the server, runs `whileStopped`, and starts the server again at the same address. */
    restart: async (whileStopped: () => Promise<unknown>) => {
      await server.close();
      try {
        await whileStopped();
      } finally {
        Object.assign(server, await start(Number(new URL(server.address).port)));
      }
    },
  });
}
