import { randomUUID } from "node:crypto";
import type { ServerContext } from "@server/api/defineHandlers";
import { formatPermissions, listDisabledModules, type Rights } from "@server/api/rights";
import { ADMIN_ROLE, systemRoles } from "@server/api/systemRoles";
import type { Firm, UnrestrictedFirm } from "@server/store/firm";
import { initialsOf, normalizeEmail } from "@server/store/identifiers";
import type { Administrator, FirmRecord } from "@server/store/tables/platform";
import type { StaffMember } from "@server/store/tables/team";
import type { AuthenticatedUser } from "@/contract/auth";
import { grantableModules, moduleIds } from "@/contract/constants/permissions";
import { defaultServiceCategories } from "@/contract/constants/services";
import { PICKLIST_DEFAULTS, SETTING_DEFAULTS } from "@/contract/constants/settings";
import { addMissingLateness } from "./attendanceDays";

interface NewFirm {
  name: string;
  owner: { id?: string; name: string; email: string; mobile?: string };
}

/** Creates a firm that waits for approval, with its owner, the system roles and the default lists. */
export function createFirm(
  { store, clock }: ServerContext,
  { name, owner }: NewFirm,
): { firm: FirmRecord; staff: StaffMember } {
  const firmId = randomUUID();
  const ownerId = owner.id ?? randomUUID();
  return store.runInTransaction(() => {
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
    addMissingDefaults(records, clock.now());
    const staff = records.write("staff", {
      id: ownerId,
      firmId,
      email: normalizeEmail(owner.email),
      mobile: owner.mobile ?? null,
      displayName: owner.name.trim(),
      roleId: records.find("roles", { name: ADMIN_ROLE })!.id,
      isOwner: true,
      status: "active",
      createdAt: clock.now(),
      employee: null,
    });
    return { firm, staff };
  });
}

/**
 * Default choices of lists that users can extend. They must be stored, or the first choice that a user adds would
 * replace them.
 */
const DEFAULT_LISTS = {
  ...PICKLIST_DEFAULTS,
  sla_status: SETTING_DEFAULTS.sla_status,
  lead_pipeline_stages: SETTING_DEFAULTS.lead_pipeline_stages,
  lead_statuses: SETTING_DEFAULTS.lead_statuses,
};

const DEFAULT_CATEGORIES = [
  ["serviceCategories", defaultServiceCategories],
  ["clientGroupCategories", ["Business Group", "Family", "Others", "Trust"]],
] as const;

/** Government portals on which nearly every client has a login. */
const DEFAULT_PORTALS = {
  "EPFO Employer": "https://unifiedportal-emp.epfindia.gov.in",
  "GST Portal": "https://services.gst.gov.in",
  "Income Tax e-Filing": "https://eportal.incometax.gov.in",
  "MCA V3": "https://www.mca.gov.in",
  TRACES: "https://www.tdscpc.gov.in",
};

/**
 * Adds the default settings, categories and portals that a firm doesn't have yet. Runs for new firms, and for all firms
 * when the server starts.
 */
function addMissingDefaults(records: UnrestrictedFirm, now: string): void {
  const storedKeys = new Set(records.list("settings").flatMap(({ key, userId }) => (userId ? [] : key)));
  for (const [key, value] of Object.entries(DEFAULT_LISTS)) {
    if (!storedKeys.has(key)) records.write("settings", { id: randomUUID(), key, userId: null, value });
  }
  for (const [table, names] of DEFAULT_CATEGORIES) {
    if (records.find(table, {})) continue;
    for (const name of names) records.write(table, { id: randomUUID(), name, isDefault: true });
  }
  if (!records.find("passwordMasters", {})) {
    const portal = { isDefault: true, createdAt: now, updatedAt: now };
    for (const [name, link] of Object.entries(DEFAULT_PORTALS)) {
      records.write("passwordMasters", { ...portal, id: randomUUID(), name, link });
    }
  }
}

/** Gives the system roles their default rights in modules that aren't among `knownModules`. */
function grantNewModules(records: UnrestrictedFirm, knownModules: readonly string[]): void {
  for (const { name, grants } of systemRoles) {
    const newGrants = grants.filter(({ module }) => !knownModules.includes(module));
    const role = records.find("roles", { name });
    if (role && newGrants.length > 0)
      records.write("roles", { ...role, grants: [...role.grants, ...newGrants] });
  }
}

/** Runs when the server starts: gives all firms the defaults and rights that a new version of Kavlo has added. */
export function upgradeFirms({ store, clock }: ServerContext): void {
  store.runInTransaction(() => {
    for (const firm of store.server.list("firms")) {
      const records = store.firm(firm.id, { id: null, now: clock.now });
      addMissingDefaults(records, clock.now());
      addMissingLateness(records);
      grantNewModules(records, firm.modules);
      store.server.write("firms", { ...firm, modules: grantableModules });
    }
  });
}

interface SignedInMember extends Pick<ServerContext, "settings"> {
  firm: Firm;
  firmRecord: FirmRecord;
  caller: StaffMember;
  rights: Rights;
}

export function memberProfile({
  firm,
  firmRecord,
  caller,
  rights,
  settings,
}: SignedInMember): AuthenticatedUser {
  const disabledModules = listDisabledModules(firm);
  return {
    id: caller.id,
    tenantId: firmRecord.id,
    displayName: caller.displayName,
    orgName: firmRecord.name,
    initials: initialsOf(caller.displayName),
    perms: formatPermissions(rights),
    enabledModules: moduleIds.filter((id) => !disabledModules.has(id)),
    tenantStatus: firmRecord.status,
    isSuperAdmin: false,
    hasClientPortal: settings.portalAddress !== undefined,
  };
}

export const administratorProfile = ({ id, email }: Administrator): AuthenticatedUser => ({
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
