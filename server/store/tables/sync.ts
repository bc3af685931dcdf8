import type { PushChange } from "@/contract/sync";
import { own, table } from "./table";

/** A change that one of a member's devices made to what the devices keep alike. */
export interface SyncChange {
  id: string;
  userId: string;
  /** The member's changes are numbered from 1 on. */
  number: number;
  /** The device's own name for the change. */
  changeId: string;
  deviceId: string;
  entityType: string;
  entityId: string;
  op: PushChange["op"];
  /** The entity's changes are numbered as well. */
  version: number;
  data: PushChange["data"];
  occurredAt: string;
}

/** The number of a member's last change. Its id is the member's. */
export interface SyncFeed {
  id: string;
  lastNumber: number;
}

/** Each is one member's alone, and his devices ask for them by themselves. */
export const syncTables = {
  syncFeeds: table(own<SyncFeed>(), { noun: null, order: "lastNumber", resource: null }),
  syncChanges: table(own<SyncChange>(), {
    noun: null,
    find: ["userId", "changeId", "entityType", "entityId"],
    order: "number",
    resource: null,
  }),
};
