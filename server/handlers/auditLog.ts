import { defineHandlers, type StaffRequest } from "@server/api/defineHandlers";
import { limitFirmToRight } from "@server/api/recordAccess";
import { getGrantedScope, resolveScope } from "@server/api/rights";
import { getMemberInScopeOrThrow } from "@server/business/staff";
import { checkDates } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import {
  LOG_MODULES,
  type LogModule,
  type LogVisibility,
  logModuleOf,
  logModules,
  NO_MODULE,
} from "@server/store/log";
import type { AuditLogEntry, auditLogOperations } from "@/contract/auditLog";

/** In these modules, users who may view only their own or their team's records don't see the entries of others. */
const STAFF_MODULES = new Set<LogModule>([
  "Team",
  "Attendance & Leave",
  "Reimbursement",
  "Timesheet",
  "Email",
  "Chat",
  "To-Do",
  "Account",
]);

function getLogVisibility({ firm, caller, rights }: StaffRequest): LogVisibility {
  const visibility: LogVisibility = { modules: [], teamModules: [], team: [] };
  for (const module of logModules) {
    const scope = getGrantedScope(rights, `${LOG_MODULES[module].viewedWith}:view`);
    if (scope === "all" || (scope && !STAFF_MODULES.has(module))) visibility.modules.push(module);
    else if (scope === "team") visibility.teamModules.push(module);
  }
  if (getGrantedScope(rights, "settings:view")) visibility.modules.push(NO_MODULE);
  if (visibility.teamModules.length > 0) visibility.team = [...resolveScope(firm, "team", caller.id)];
  return visibility;
}

/** Such as "Meera Pillai (client)", because clients' contacts can make changes in the portal too. */
const contactLabel = (name: string) => `${name} (client)`;

function findActorName(firm: Firm, id: string): string | null {
  const staffName = firm.namesById("staff").get(id);
  if (staffName !== undefined) return staffName;
  const contactName = firm.nameOf("clientContacts", id) || firm.nameOf("clientGroupPortalContacts", id);
  return contactName ? contactLabel(contactName) : null;
}

/** The ids of staff members and clients' contacts whose names contain the text. */
function findActorIds(firm: Firm, text: string): string[] {
  const matchesText = (name: string) => name.toLowerCase().includes(text.toLowerCase());
  const contacts = [...firm.namesById("clientContacts"), ...firm.namesById("clientGroupPortalContacts")];
  return [
    ...[...firm.namesById("staff")].filter(([, name]) => matchesText(name)),
    ...contacts.filter(([, name]) => matchesText(contactLabel(name))),
  ].map(([id]) => id);
}

function describe(
  firm: Firm,
  { items, ...page }: Awaited<ReturnType<Firm["readLog"]>>,
): { items: AuditLogEntry[]; cursor: string | null; hasMore: boolean } {
  return {
    ...page,
    items: items.map(({ id, at, actorId, action, entityType, entityId, module, summary, metadata }) => ({
      id,
      occurredAt: at,
      actorUserId: actorId,
      actorName: actorId && findActorName(firm, actorId),
      action,
      entityType,
      entityId,
      module,
      summary,
      ...(metadata !== null && { metadata: JSON.parse(metadata) }),
    })),
  };
}

export const auditLog = defineHandlers<typeof auditLogOperations>({
  "auditLog.list": {
    // `run` checks the right to view the record's module.
    right: "anyStaff",
    run: async (request, { entityType, entityId, limit, cursor, q }) => {
      const { caller, rights } = request;
      const module = logModuleOf(entityType);
      const right = `${module ? LOG_MODULES[module].viewedWith : "settings"}:view` as const;
      const firm = limitFirmToRight(request, right);
      const scope = getGrantedScope(rights, right)!;
      // Users can only read the history of staff members whom they may view.
      if (entityType === "staff" && scope !== "all")
        getMemberInScopeOrThrow(firm, resolveScope(firm, scope, caller.id), entityId);
      return describe(firm, await firm.readLog({ entityType, entityId, limit, cursor, text: q?.trim() }));
    },
  },
  "auditLog.listActivity": {
    right: "anyStaff",
    run: async (request, { userId: actorId, q, ...query }) => {
      const { firm } = request;
      checkDates({ from: query.from, to: query.to });
      const text = q?.trim();
      const actors = text ? findActorIds(firm, text) : [];
      return describe(
        firm,
        await firm.readLog({ ...query, actorId, text, actors, visibility: getLogVisibility(request) }),
      );
    },
  },
});
