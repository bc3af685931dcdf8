import { randomUUID } from "node:crypto";
import { defineHandlers, type StaffRequest } from "@server/api/defineHandlers";
import { cursorAfter } from "@server/store/pages";
import type { PushChange, PushChangeResult, syncOperations } from "@/contract/sync";

/** Devices with data in another format must load everything again. */
const SCHEMA_VERSION = 1;
const DEFAULT_PAGE_SIZE = 200;

/** Returns undefined for a valid change. */
function rejectionReason({ entityType, op, data }: PushChange): string | undefined {
  if (entityType !== "probe_item") return `Entries of the type "${entityType}" can't be synchronised.`;
  if (op === "upsert" && typeof data?.label !== "string") return "An item needs a label.";
  return undefined;
}

/** Applies a change, unless another device has changed the same entity since `baseVersion`. */
function applyChange(
  { firm, caller, clock }: StaffRequest,
  deviceId: string,
  { baseVersion, clientUpdatedAt: _, ...change }: PushChange,
): PushChangeResult {
  const { changeId, entityId, op, data } = change;
  const userId = caller.id;
  // The device sends a change again if the first answer got lost.
  const appliedChange = firm.find("syncChanges", { userId, changeId });
  if (appliedChange) return { changeId, status: "applied", version: appliedChange.version };
  const reason = rejectionReason({ baseVersion, ...change });
  if (reason) return { changeId, status: "rejected", reason };

  const history = firm.list("syncChanges", { userId, entityId });
  const latest = history.at(-1);
  const newerChanges = history.filter(({ version }) => version > (baseVersion ?? 0));
  if (latest && newerChanges.some((other) => other.deviceId !== deviceId)) {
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
    right: "anyStaff",
    run: (request, { deviceId, changes }) => {
      const { firm, caller } = request;
      return firm.runInTransaction(() => ({
        results: changes.map((change) => applyChange(request, deviceId, change)),
        serverSeq: firm.get("syncFeeds", caller.id)?.lastNumber ?? 0,
      }));
    },
  },
  "sync.pull": {
    right: "anyStaff",
    run: ({ firm, caller }, { schemaVersion, cursor, entityTypes, limit = DEFAULT_PAGE_SIZE }) => {
      if (schemaVersion !== SCHEMA_VERSION)
        return { changes: [], cursor: "", hasMore: false, resnapshotRequired: true };
      const { items, hasMore } = firm.page(
        "syncChanges",
        { limit, cursor },
        { userId: caller.id, entityType: entityTypes && new Set(entityTypes) },
      );
      const lastItem = items.at(-1);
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
        cursor: lastItem ? cursorAfter("syncChanges", lastItem) : (cursor ?? ""),
        hasMore,
        resnapshotRequired: false,
      };
    },
  },
});
