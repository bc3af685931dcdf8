import { anyValue, dateShaped, object, type Read, text, uuid } from "./fields";
import { listQuerySchema, paginatedSchema } from "./lists";
import { get } from "./operation";

/** Who did what to which record. */
export const auditLogEntrySchema = object({
  id: uuid(),
  occurredAt: text(),
  /** Null for what the server did of its own accord. */
  actorUserId: uuid().nullable(),
  actorName: text().nullable().optional(),
  /** The record, a point, what happened: "invoice.followUpCreated". */
  action: text(),
  entityType: text(),
  /** Null where many records were concerned, or none. */
  entityId: uuid().nullable(),
  /** The activity module that the action belongs to. */
  module: text().nullable().optional(),
  /** A sentence that names the record and the change. */
  summary: text().nullable().optional(),
  before: anyValue(),
  after: anyValue(),
  /** An activity logged on a lead has its text here as `content`. */
  metadata: anyValue(),
});
export type AuditLogEntry = Read<typeof auditLogEntrySchema>;

export const listAuditLogQuerySchema = object({
  ...listQuerySchema.shape,
  entityType: text({ min: 1, max: 100 }),
  entityId: uuid(),
});

export const listActivityQuerySchema = object({
  ...listQuerySchema.shape,
  userId: uuid().optional(),
  module: text({ max: 100 }).optional(),
  entityType: text({ max: 100 }).optional(),
  entityId: uuid().optional(),
  /** The first and the last day, both included. */
  from: dateShaped().optional(),
  to: dateShaped().optional(),
});

const auditLogPageSchema = paginatedSchema(auditLogEntrySchema);

export const auditLogOperations = {
  "auditLog.list": get("/v1/audit-log", listAuditLogQuerySchema, auditLogPageSchema),
  "auditLog.listActivity": get("/v1/audit-log/activity", listActivityQuerySchema, auditLogPageSchema),
};
