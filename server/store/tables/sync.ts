import type { PushChange } from "@/contract/sync";
import { serverOnly, table } from "./table";

/** A change that a user made on one device, to be copied to the user's other devices. */
export interface SyncChange {
  id: string;
  userId: string;
  /** Counts the user's changes, starting at 1. */
  number: number;
  /** The id that the device gave to the change. */
  changeId: string;
  deviceId: string;
  entityType: string;
  entityId: string;
  op: PushChange["op"];
  /** Counts the changes of this entity, starting at 1. */
  version: number;
  data: PushChange["data"];
  occurredAt: string;
}

/** The number of a user's last change. The id is the user's id. */
export interface SyncFeed {
  id: string;
  lastNumber: number;
}

/** No events are sent for these records, because a user's devices fetch them on their own. */
export const syncTables = {
  syncFeeds: table(serverOnly<SyncFeed>(), { noun: null, order: "lastNumber", resource: null }),
  syncChanges: table(serverOnly<SyncChange>(), {
    noun: null,
    indexes: ["userId", "changeId", "entityType", "entityId"],
    order: "number",
    resource: null,
  }),
};
