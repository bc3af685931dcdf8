import { randomUUID } from "node:crypto";
import { defineHandlers, type MemberRequest } from "@server/api/defineHandlers";
import { cursorAfter } from "@server/store/pages";
import type { PushChange, PushChangeResult, syncOperations } from "@/contract/sync";

/** The form of the data that devices are expected to have. */
const SCHEMA_VERSION = 1;
const DEFAULT_PAGE_SIZE = 200;

/** Why a change can never be taken. */
function faultOf({ entityType, op, data }: PushChange): string | undefined {
  if (entityType !== "probe_item") return `Entries of the kind "${entityType}" aren't kept here.`;
  if (op === "upsert" && typeof data?.label !== "string") return "An item needs a label.";
  return undefined;
}

/** Takes a change, unless another device changed the entity since this one last heard of it. */
function take(
  { firm, caller, clock }: MemberRequest,
  deviceId: string,
  { baseVersion, clientUpdatedAt: _, ...change }: PushChange,
): PushChangeResult {
  const { changeId, entityId, op, data } = change;
  const userId = caller.id;
  // The answer to an earlier try was lost on its way.
  const known = firm.find("syncChanges", { userId, changeId });
  if (known) return { changeId, status: "applied", version: known.version };
  const reason = faultOf({ baseVersion, ...change });
  if (reason) return { changeId, status: "rejected", reason };

  const history = firm.list("syncChanges", { userId, entityId });
  const latest = history.at(-1);
  const since = history.filter(({ version }) => version > (baseVersion ?? 0));
  if (latest && since.some((other) => other.deviceId !== deviceId)) {
    const serverEntity = latest.op === "delete" ? null : { ...latest.data, version: latest.version };
    return { changeId, status: "conflict", serverEntity };
  }

  const version = (latest?.version ?? 0) + 1;
  const number = (firm.get("syncFeeds", userId)?.lastNumber ?? 0) + 1;
  firm.unrestricted.write("syncFeeds", { id: userId, lastNumber: number });
  firm.unrestricted.write("syncChanges", {
    ...change,
    id: randomUUID(),
    userId,
    number,
    deviceId,
    version,
    data: op === "delete" ? null : data,
    occurredAt: clock.now(),
  });
  return { changeId, status: "applied", version };
}

export const sync = defineHandlers<typeof syncOperations>({
  "sync.push": {
    right: "member",
    run: (request, { deviceId, changes }) => {
      const { firm, caller } = request;
      return firm.runInTransaction(() => ({
        results: changes.map((change) => take(request, deviceId, change)),
        serverSeq: firm.get("syncFeeds", caller.id)?.lastNumber ?? 0,
      }));
    },
  },
  "sync.pull": {
    right: "member",
    run: ({ firm, caller }, { schemaVersion, cursor, entityTypes, limit = DEFAULT_PAGE_SIZE }) => {
      if (schemaVersion !== SCHEMA_VERSION)
        return { changes: [], cursor: "", hasMore: false, resnapshotRequired: true };
      const { items, hasMore } = firm.page(
        "syncChanges",
        { limit, cursor },
        { userId: caller.id, entityType: entityTypes && new Set(entityTypes) },
      );
      const last = items.at(-1);
      return {
        changes: items.map(({ changeId, entityType, entityId, op, version, data, occurredAt }) => ({
          changeId,
          entityType,
          entityId,
          op,
          version,
          data,
          occurredAt,
        })),
        cursor: last ? cursorAfter("syncChanges", last) : (cursor ?? ""),
        hasMore,
        resnapshotRequired: false,
      };
    },
  },
});
