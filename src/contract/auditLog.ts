import { anyValue, dateFormattedText, type Infer, object, text, uuid } from "./fields";
import { listQuerySchema, paginatedSchema } from "./lists";
import { get } from "./operation";

/** An entry of the audit log: who did what to which record. */
export const auditLogEntrySchema = object({
  id: uuid(),
  occurredAt: text(),
  /** Null for automatic changes by the server. */
  actorUserId: uuid().nullable(),
  actorName: text().nullable().optional(),
  /** The type of record and what happened to it, such as "invoice.followUpCreated". */
  action: text(),
  entityType: text(),
  /** Null if the action concerned several records or none. */
  entityId: uuid().nullable(),
  /** The module under which the activity log lists the entry, such as "Clients". */
  module: text().nullable().optional(),
  /** A sentence that names the record and the change. */
  summary: text().nullable().optional(),
  before: anyValue(),
  after: anyValue(),
  /** Details of the action. For an activity of a lead, `content` has its text. */
  metadata: anyValue(),
});
export type AuditLogEntry = Infer<typeof auditLogEntrySchema>;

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
  /** `from` and `to` are the first and the last day. */
  from: dateFormattedText().optional(),
  to: dateFormattedText().optional(),
});

const auditLogPageSchema = paginatedSchema(auditLogEntrySchema);

export const auditLogOperations = {
  "auditLog.list": get("/v1/audit-log", listAuditLogQuerySchema, auditLogPageSchema),
  "auditLog.listActivity": get("/v1/audit-log/activity", listActivityQuerySchema, auditLogPageSchema),
};
