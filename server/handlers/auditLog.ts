import { defineHandlers, type MemberRequest } from "@server/api/defineHandlers";
import { getFirmForRight } from "@server/api/recordAccess";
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

/** Whoever may view only his own, or his team's, learns nothing here of what others do. */
const PERSONAL = new Set<LogModule>([
  "Team",
  "Attendance & Leave",
  "Reimbursement",
  "Timesheet",
  "Email",
  "Chat",
  "To-Do",
  "Account",
]);

function visibilityOf({ firm, caller, rights }: MemberRequest): LogVisibility {
  const visibility: LogVisibility = { modules: [], teamModules: [], team: [] };
  for (const module of logModules) {
    const scope = getGrantedScope(rights, `${LOG_MODULES[module].viewedWith}:view`);
    if (scope === "all" || (scope && !PERSONAL.has(module))) visibility.modules.push(module);
    else if (scope === "team") visibility.teamModules.push(module);
  }
  if (getGrantedScope(rights, "settings:view")) visibility.modules.push(NO_MODULE);
  if (visibility.teamModules.length > 0) visibility.team = [...resolveScope(firm, "team", caller.id)];
  return visibility;
}

/** Clients' contacts change something too, and are marked as such. */
const ofClient = (name: string) => `${name} (client)`;

function actorName(firm: Firm, id: string): string | null {
  const member = firm.namesById("staff").get(id);
  if (member !== undefined) return member;
  const contact = firm.nameOf("clientContacts", id) || firm.nameOf("clientGroupPortalContacts", id);
  return contact ? ofClient(contact) : null;
}

/** The ids of all who change something and whose name holds the text. */
function actorsNamed(firm: Firm, text: string): string[] {
  const isMeant = (name: string) => name.toLowerCase().includes(text.toLowerCase());
  const contacts = [...firm.namesById("clientContacts"), ...firm.namesById("clientGroupPortalContacts")];
  return [
    ...[...firm.namesById("staff")].filter(([, name]) => isMeant(name)),
    ...contacts.filter(([, name]) => isMeant(ofClient(name))),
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
      actorName: actorId && actorName(firm, actorId),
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
    // Which right it takes depends on the record.
    right: "member",
    run: async (request, { entityType, entityId, limit, cursor, q }) => {
      const { caller, rights } = request;
      const module = logModuleOf(entityType);
      const right = `${module ? LOG_MODULES[module].viewedWith : "settings"}:view` as const;
      const firm = getFirmForRight(request, right);
      const scope = getGrantedScope(rights, right)!;
      // A colleague's history is read by who may read his record.
      if (entityType === "staff" && scope !== "all")
        getMemberInScopeOrThrow(firm, resolveScope(firm, scope, caller.id), entityId);
      return describe(firm, await firm.readLog({ entityType, entityId, limit, cursor, text: q?.trim() }));
    },
  },
  "auditLog.listActivity": {
    right: "member",
    run: async (request, { userId: actorId, q, ...query }) => {
      const { firm } = request;
      checkDates({ from: query.from, to: query.to });
      const text = q?.trim();
      const actors = text ? actorsNamed(firm, text) : [];
      return describe(
        firm,
        await firm.readLog({ ...query, actorId, text, actors, visibility: visibilityOf(request) }),
      );
    },
  },
});
