import { randomUUID } from "node:crypto";
import type { Desk } from "@server/door/answers";
import { modulesOff, permissionsOf, type Rights } from "@server/door/rights";
import { OWNER_ROLE, systemRoles } from "@server/door/systemRoles";
import type { Firm, WholeFirm } from "@server/store/firm";
import { initialsOf, normalEmail } from "@server/store/identifiers";
import type { Administrator, FirmRecord } from "@server/store/tables/platform";
import type { Staff } from "@server/store/tables/team";
import type { AuthenticatedUser } from "@/contract/auth";
import { grantableModules, moduleIds } from "@/contract/choices/permissions";
import { defaultServiceCategories } from "@/contract/choices/services";
import { PICKLIST_DEFAULTS, SETTING_DEFAULTS } from "@/contract/choices/settings";
import { settleLateness } from "./attendanceDays";

interface NewFirm {
  name: string;
  owner: { id?: string; name: string; email: string; mobile?: string };
}

/** A firm as it starts: waiting for its review, with its owner, the system roles and the lists that pickers show. */
export function createFirm(
  { store, clock }: Desk,
  { name, owner }: NewFirm,
): { firm: FirmRecord; staff: Staff } {
  const firmId = randomUUID();
  const ownerId = owner.id ?? randomUUID();
  return store.together(() => {
    const firm = store.server.write("firms", {
      id: firmId,
      name: name.trim(),
      ownerId,
      registeredAt: clock.now(),
      status: "pending_approval",
      rejectionReason: null,
      modules: grantableModules,
    });
    const records = store.firm(firmId, { id: ownerId, now: clock.now });
    for (const role of systemRoles) records.write("roles", { ...role, id: randomUUID(), isSystem: true });
    fillMasters(records, clock.now());
    const staff = records.write("staff", {
      id: ownerId,
      firmId,
      email: normalEmail(owner.email),
      mobile: owner.mobile ?? null,
      displayName: owner.name.trim(),
      roleId: records.find("roles", { name: OWNER_ROLE })!.id,
      isOwner: true,
      status: "active",
      createdAt: clock.now(),
      employee: null,
    });
    return { firm, staff };
  });
}

/** Whoever adds a choice while picking adds to what is stored: a list that was never stored would lose the rest. */
const STORED_LISTS = {
  ...PICKLIST_DEFAULTS,
  sla_status: SETTING_DEFAULTS.sla_status,
  lead_pipeline_stages: SETTING_DEFAULTS.lead_pipeline_stages,
  lead_statuses: SETTING_DEFAULTS.lead_statuses,
};

const CATEGORIES = [
  ["serviceCategories", defaultServiceCategories],
  ["clientGroupCategories", ["Business Group", "Family", "Others", "Trust"]],
] as const;

/** Where nearly every client has a login. */
const PORTALS = {
  "EPFO Employer": "https://unifiedportal-emp.epfindia.gov.in",
  "GST Portal": "https://services.gst.gov.in",
  "Income Tax e-Filing": "https://eportal.incometax.gov.in",
  "MCA V3": "https://www.mca.gov.in",
  TRACES: "https://www.tdscpc.gov.in",
};

/** Every firm has these records: a new one from the start, an older one since they were thought of. */
function fillMasters(records: WholeFirm, now: string): void {
  const stored = new Set(records.list("settings").flatMap(({ key, userId }) => (userId ? [] : key)));
  for (const [key, value] of Object.entries(STORED_LISTS)) {
    if (!stored.has(key)) records.write("settings", { id: randomUUID(), key, userId: null, value });
  }
  for (const [table, names] of CATEGORIES) {
    if (records.find(table, {})) continue;
    for (const name of names) records.write(table, { id: randomUUID(), name, isDefault: true });
  }
  if (!records.find("passwordMasters", {})) {
    const portal = { isDefault: true, createdAt: now, updatedAt: now };
    for (const [name, link] of Object.entries(PORTALS)) {
      records.write("passwordMasters", { ...portal, id: randomUUID(), name, link });
    }
  }
}

/** The roles that every firm has may do in a new module what they may in a new firm. */
function grantNewModules(records: WholeFirm, known: readonly string[]): void {
  for (const { name, grants } of systemRoles) {
    const added = grants.filter(({ module }) => !known.includes(module));
    const role = records.find("roles", { name });
    if (role && added.length > 0) records.write("roles", { ...role, grants: [...role.grants, ...added] });
  }
}

export function settleFirms({ store, clock }: Desk): void {
  store.together(() => {
    for (const firm of store.server.list("firms")) {
      const records = store.firm(firm.id, { id: null, now: clock.now });
      fillMasters(records, clock.now());
      settleLateness(records);
      grantNewModules(records, firm.modules);
      store.server.write("firms", { ...firm, modules: grantableModules });
    }
  });
}

interface Member extends Pick<Desk, "settings"> {
  firm: Firm;
  firmRecord: FirmRecord;
  caller: Staff;
  rights: Rights;
}

/** What the page knows of who is signed in. */
export function profileOfMember({ firm, firmRecord, caller, rights, settings }: Member): AuthenticatedUser {
  const off = modulesOff(firm);
  return {
    id: caller.id,
    tenantId: firmRecord.id,
    displayName: caller.displayName,
    orgName: firmRecord.name,
    initials: initialsOf(caller.displayName),
    perms: permissionsOf(rights),
    enabledModules: moduleIds.filter((id) => !off.has(id)),
    tenantStatus: firmRecord.status,
    isSuperAdmin: false,
    hasClientPortal: settings.portalAddress !== undefined,
  };
}

export const profileOfAdministrator = ({ id, email }: Administrator): AuthenticatedUser => ({
  id,
  tenantId: null,
  displayName: email,
  orgName: "Platform administration",
  initials: initialsOf(email),
  perms: [],
  enabledModules: [],
  tenantStatus: "active",
  isSuperAdmin: true,
});
