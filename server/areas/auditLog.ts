import { needMember } from "@server/business/staff";
import { answers, type MemberRequest } from "@server/door/answers";
import { firmWith } from "@server/door/reach";
import { scopeOf, staffWithin } from "@server/door/rights";
import { checkDays } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import {
  LOG_MODULES,
  type LogModule,
  type LogSight,
  logModules,
  moduleOf,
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

function sightOf({ firm, caller, rights }: MemberRequest): LogSight {
  const sight: LogSight = { modules: [], teamModules: [], team: [] };
  for (const module of logModules) {
    const scope = scopeOf(rights, `${LOG_MODULES[module].viewedWith}:view`);
    if (scope === "all" || (scope && !PERSONAL.has(module))) sight.modules.push(module);
    else if (scope === "team") sight.teamModules.push(module);
  }
  if (scopeOf(rights, "settings:view")) sight.modules.push(NO_MODULE);
  if (sight.teamModules.length > 0) sight.team = [...staffWithin(firm, "team", caller.id)];
  return sight;
}

/** Clients' contacts change something too, and are marked as such. */
const ofClient = (name: string) => `${name} (client)`;

function actorName(firm: Firm, id: string): string | null {
  const member = firm.names("staff").get(id);
  if (member !== undefined) return member;
  const contact = firm.nameOf("clientContacts", id) || firm.nameOf("clientGroupPortalContacts", id);
  return contact ? ofClient(contact) : null;
}

/** The ids of all who change something and whose name holds the text. */
function actorsNamed(firm: Firm, text: string): string[] {
  const isMeant = (name: string) => name.toLowerCase().includes(text.toLowerCase());
  const contacts = [...firm.names("clientContacts"), ...firm.names("clientGroupPortalContacts")];
  return [
    ...[...firm.names("staff")].filter(([, name]) => isMeant(name)),
    ...contacts.filter(([, name]) => isMeant(ofClient(name))),
  ].map(([id]) => id);
}

function describe(
  firm: Firm,
  { items, ...page }: Awaited<ReturnType<Firm["entries"]>>,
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

export const auditLog = answers<typeof auditLogOperations>({
  "auditLog.list": {
    // Which right it takes depends on the record.
    right: "member",
    run: async (request, { entityType, entityId, limit, cursor, q }) => {
      const { caller, rights } = request;
      const module = moduleOf(entityType);
      const right = `${module ? LOG_MODULES[module].viewedWith : "settings"}:view` as const;
      const firm = firmWith(request, right);
      const scope = scopeOf(rights, right)!;
      // A colleague's history is read by who may read his record.
      if (entityType === "staff" && scope !== "all")
        needMember(firm, staffWithin(firm, scope, caller.id), entityId);
      return describe(firm, await firm.entries({ entityType, entityId, limit, cursor, text: q?.trim() }));
    },
  },
  "auditLog.listActivity": {
    right: "member",
    run: async (request, { userId: actorId, q, ...query }) => {
      const { firm } = request;
      checkDays({ from: query.from, to: query.to });
      const text = q?.trim();
      const actors = text ? actorsNamed(firm, text) : [];
      return describe(firm, await firm.entries({ ...query, actorId, text, actors, sight: sightOf(request) }));
    },
  },
});
