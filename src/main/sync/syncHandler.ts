import { randomUUID } from "node:crypto";
import type { SyncOperations } from "@/bridge/channels";
import { type RpcErrorCode, rpcErr, rpcOk } from "@/contract/rpc";
import { handle } from "@/main/handle";
import type { AuthSession } from "@/main/session";
import type { SyncEngine } from "./syncEngine";

interface SyncHandlerOptions {
  engine: SyncEngine | undefined;
  session: AuthSession;
  /** Settles once the session of the last run is known. */
  loaded: Promise<void>;
}

const refuse = (code: RpcErrorCode, message: string) => rpcErr({ code, message, requestId: randomUUID() });

type Operations = {
  [Op in keyof SyncOperations]: (
    ...input: Parameters<SyncOperations[Op]>
  ) => ReturnType<SyncOperations[Op]> | Promise<ReturnType<SyncOperations[Op]>>;
};

const operationsOf = (engine: SyncEngine): Operations => ({
  "probe.list": () => engine.listProbeItems(),
  "probe.create": ({ label }) => engine.createProbeItem(label),
  "probe.update": ({ id, label }) => engine.updateProbeItem(id, label),
  "probe.delete": ({ id }) => {
    engine.deleteProbeItem(id);
    return {};
  },
  "sync.status": () => engine.status(),
  "sync.triggerNow": async () => {
    await engine.runCycle();
    return engine.status();
  },
});

/** Lets the page use the local store. */
export function registerSyncHandler({ engine, session, loaded }: SyncHandlerOptions): void {
  const operations = engine && operationsOf(engine);

  handle(
    "sync:invoke",
    async (request) => {
      await loaded;
      if (!session.isAuthenticated) return refuse("unauthenticated", "Not signed in.");
      if (!operations) return refuse("server_error", "This computer can't keep a local store.");
      if (typeof request?.op !== "string") return refuse("validation_failed", "Malformed sync request.");
      if (!Object.hasOwn(operations, request.op))
        return refuse("not_found", `Unknown sync operation: ${request.op}`);
      try {
        const run = operations[request.op as keyof SyncOperations] as (input: unknown) => unknown;
        return rpcOk(await run(request.payload));
      } catch (error) {
        return refuse("server_error", (error as Error).message || "An unexpected error occurred.");
      }
    },
    () => refuse("forbidden", "Unauthorized sender."),
  );
}
