import {
  anyValue,
  boolean,
  type Infer,
  integer,
  listOf,
  mapOf,
  object,
  oneOf,
  text,
  timestamp,
  uuid,
} from "./fields";
import { post } from "./operation";

const syncOpSchema = oneOf(["upsert", "delete"]);
/** The fields of an entity. Null if it was deleted. */
const entityDataSchema = mapOf(anyValue()).nullable();
const deviceFields = { deviceId: text({ min: 1, max: 200 }), schemaVersion: integer({ min: 1 }) };

const pushChangeSchema = object({
  changeId: uuid(),
  entityType: text({ min: 1, max: 100 }),
  entityId: uuid(),
  op: syncOpSchema,
  /** The version on which the change is based. Null for a new entity. */
  baseVersion: integer({ min: 0 }).nullable(),
  data: entityDataSchema,
  clientUpdatedAt: timestamp().optional(),
});
export type PushChange = Infer<typeof pushChangeSchema>;

export const pushInputSchema = object({
  ...deviceFields,
  changes: listOf(pushChangeSchema, { min: 1, max: 500 }),
  idempotencyKey: text({ min: 1, max: 200 }).optional(),
});

const pushChangeResultSchema = object({
  changeId: uuid(),
  status: oneOf(["applied", "conflict", "rejected"]),
  version: integer().optional(),
  /** After a conflict: the server's version of the entity, which replaces the one on the device. */
  serverEntity: entityDataSchema.optional(),
  reason: text().optional(),
});
export type PushChangeResult = Infer<typeof pushChangeResultSchema>;

export const pushOutputSchema = object({ results: listOf(pushChangeResultSchema), serverSeq: integer() });

export const pullInputSchema = object({
  ...deviceFields,
  /** The cursor from the last answer. Null or empty to start with the first change. */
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
export type PulledChange = Infer<typeof pulledChangeSchema>;

export const pullOutputSchema = object({
  changes: listOf(pulledChangeSchema),
  cursor: text(),
  hasMore: boolean(),
  /** Whether the device must delete its copy and read all changes again. */
  resnapshotRequired: boolean(),
});

export const syncOperations = {
  "sync.push": post("/v1/sync/push", pushInputSchema, pushOutputSchema),
  "sync.pull": post("/v1/sync/pull", pullInputSchema, pullOutputSchema),
};
