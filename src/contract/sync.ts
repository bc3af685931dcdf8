import {
  anyValue,
  boolean,
  integer,
  listOf,
  mapOf,
  object,
  oneOf,
  type Read,
  text,
  timestamp,
  uuid,
} from "./fields";
import { post } from "./operation";

const syncOpSchema = oneOf(["upsert", "delete"]);
/** An entity's fields; null when it is deleted. */
const entityDataSchema = mapOf(anyValue()).nullable();
const deviceFields = { deviceId: text({ min: 1, max: 200 }), schemaVersion: integer({ min: 1 }) };

const pushChangeSchema = object({
  changeId: uuid(),
  entityType: text({ min: 1, max: 100 }),
  entityId: uuid(),
  op: syncOpSchema,
  /** The server's version that the change was made on; null for a new entity. */
  baseVersion: integer({ min: 0 }).nullable(),
  data: entityDataSchema,
  clientUpdatedAt: timestamp().optional(),
});
export type PushChange = Read<typeof pushChangeSchema>;

export const pushInputSchema = object({
  ...deviceFields,
  changes: listOf(pushChangeSchema, { min: 1, max: 500 }),
  idempotencyKey: text({ min: 1, max: 200 }).optional(),
});

const pushChangeResultSchema = object({
  changeId: uuid(),
  status: oneOf(["applied", "conflict", "rejected"]),
  version: integer().optional(),
  /** On a conflict the server's copy, `version` included, which the device takes over. */
  serverEntity: entityDataSchema.optional(),
  reason: text().optional(),
});
export type PushChangeResult = Read<typeof pushChangeResultSchema>;

export const pushOutputSchema = object({ results: listOf(pushChangeResultSchema), serverSeq: integer() });

export const pullInputSchema = object({
  ...deviceFields,
  /** As last received; null or empty to start from the first change. */
  cursor: text().nullable(),
  entityTypes: listOf(text()).optional(),
  limit: integer({ min: 1, max: 500 }).optional(),
});

const pulledChangeSchema = object({
  changeId: uuid().nullable(),
  entityType: text(),
  entityId: uuid(),
  op: syncOpSchema,
  version: integer(),
  data: entityDataSchema,
  occurredAt: text(),
});
export type PulledChange = Read<typeof pulledChangeSchema>;

export const pullOutputSchema = object({
  changes: listOf(pulledChangeSchema),
  cursor: text(),
  hasMore: boolean(),
  /** The device must drop its copy and pull again from the first change. */
  resnapshotRequired: boolean(),
});

export const syncOperations = {
  "sync.push": post("/v1/sync/push", pushInputSchema, pushOutputSchema),
  "sync.pull": post("/v1/sync/pull", pullInputSchema, pullOutputSchema),
};
