import { randomUUID } from "node:crypto";
import type { SyncOperations } from "@/bridge/channels";
import { type RpcErrorCode, rpcErr, rpcOk } from "@/contract/rpc";
import { handleRequest } from "@/main/handleRequest";
import type { AuthSession } from "@/main/session";
import type { SyncEngine } from "./syncEngine";

interface SyncHandlerOptions {
  engine: SyncEngine | undefined;
  session: AuthSession;
  /** Resolves when the session of the last run has been read from the disk. */
  whenLoaded: Promise<void>;
}

const createFailure = (code: RpcErrorCode, message: string) =>
  rpcErr({ code, message, requestId: randomUUID() });

type Operations = {
  [Op in keyof SyncOperations]: (
    ...input: Parameters<SyncOperations[Op]>
  ) => ReturnType<SyncOperations[Op]> | Promise<ReturnType<SyncOperations[Op]>>;
};

const createSyncOperations = (engine: SyncEngine): Operations => ({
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

export function registerSyncHandler({ engine, session, whenLoaded }: SyncHandlerOptions): void {
  const operations = engine && createSyncOperations(engine);

  handleRequest(
    "sync:invoke",
    async (request) => {
      await whenLoaded;
      if (!session.isAuthenticated) return createFailure("unauthenticated", "Not signed in.");
      if (!operations)
        return createFailure("server_error", "The local store can't be opened on this computer.");
      if (typeof request?.op !== "string")
        return createFailure("validation_failed", "Malformed sync request.");
      if (!Object.hasOwn(operations, request.op))
        return createFailure("not_found", `Unknown sync operation: ${request.op}`);
      try {
        const run = operations[request.op as keyof SyncOperations] as (input: unknown) => unknown;
        return rpcOk(await run(request.payload));
      } catch (error) {
        return createFailure("server_error", (error as Error).message || "An unexpected error occurred.");
      }
    },
    () => createFailure("forbidden", "Unauthorized sender."),
  );
}
