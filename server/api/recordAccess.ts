import type { Firm, UnrestrictedFirm } from "@server/store/firm";
import { getSetting } from "@server/store/settings";
import { type RecordOf, type TableName, tableOf } from "@server/store/tables";
import type { VisibilityRule } from "@server/store/tables/table";
import type { StaffMember } from "@server/store/tables/team";
import type { RecordAccess, StaffFilter } from "@server/store/visibility";
import type { GrantableModule, PermissionAction, Right } from "@/contract/constants/permissions";
import type { StaffCaller } from "./authentication";
import type { StaffRequest } from "./defineHandlers";
import {
  createMissingRightRefusal,
  findWidestRight,
  getGrantedScope,
  getStaffRights,
  resolveScope,
} from "./rights";

/**
 * Which records a staff member may see, and which of them they may edit in a request that requires `requestRight`. For
 * "anyStaff", any staff member may send the request.
 */
export function recordAccessOf(
  { firm, caller, rights, staffFilters }: Omit<StaffCaller, "firmRecord" | "sessionId">,
  requestRight: Right | "anyStaff",
): RecordAccess {
  const staffCoveredBy = (right?: Right) =>
    resolveScope(firm, (right && getGrantedScope(rights, right)) ?? "own", caller.id);
  const [requestModule, requestAction] = requestRight.split(":") as [GrantableModule, PermissionAction?];
  const isOfAnotherModule = ({ right }: VisibilityRule) => !right?.startsWith(`${requestModule}:`);

  /**
   * The right whose scope decides which records of a table the caller sees. A caller without a right to clients can
   * still see clients in a request for invoices, by the scope of their right to invoices.
   */
  function getReadRight(rule: VisibilityRule): Right | undefined {
    const { right, hasRecordsOfOtherModules } = rule;
    const usesRequestRight =
      hasRecordsOfOtherModules &&
      right &&
      !getGrantedScope(rights, right) &&
      requestAction &&
      isOfAnotherModule(rule);
    return usesRequestRight
      ? findWidestRight(rights, `${requestModule}:view`, `${requestModule}:${requestAction}`)
      : right;
  }

  function readFilter(table: TableName): StaffFilter {
    const rule = getVisibilityRule(table);
    const right = getReadRight(rule);
    const cacheKey = `${table} ${right}`;
    let staffFilter = staffFilters.get(cacheKey);
    if (!staffFilter) {
      const { setting, seeAllRight } = rule;
      const isSharedBySetting = setting && getSetting(firm, "access_controls")[setting] !== "assigned";
      const canReadAll =
        (isSharedBySetting && rule.right && getGrantedScope(rights, rule.right)) ||
        (seeAllRight && getGrantedScope(rights, seeAllRight));
      staffFilter = canReadAll ? "all" : staffCoveredBy(right);
      staffFilters.set(cacheKey, staffFilter);
    }
    return staffFilter;
  }

  function editFilter(table: TableName): StaffFilter {
    // Operations without a required right change only the caller's own records.
    if (requestRight === "anyStaff") return new Set([caller.id]);
    return requestAction === "view" ? readFilter(table) : staffCoveredBy(requestRight);
  }

  /**
   * The staff members to whose records the caller may add new ones. For example, a caller who may create invoices can
   * do so for all clients that they see.
   */
  function addFilter(table: TableName): StaffFilter {
    return requestAction === "create" && isOfAnotherModule(getVisibilityRule(table))
      ? readFilter(table)
      : editFilter(table);
  }

  return { readFilter, editFilter, addFilter };
}

/** For operations that need a second right: the firm's records, limited to the scope of that right. */
export function limitFirmToRight({ firm, caller, rights }: StaffRequest, right: Right): Firm {
  if (!getGrantedScope(rights, right)) throw createMissingRightRefusal(right);
  const { unrestricted } = firm;
  return unrestricted.withAccess(
    recordAccessOf({ firm: unrestricted, caller, rights, staffFilters: new Map() }, right),
    firm.dependencies,
  );
}

/** The firm's records that a staff member other than the caller may see, and may edit with `right`. */
export const limitFirmToMember = (
  firm: UnrestrictedFirm,
  member: StaffMember,
  right: Right | "anyStaff",
): Firm =>
  firm.withAccess(
    recordAccessOf(
      { firm, caller: member, rights: getStaffRights(firm, member), staffFilters: new Map() },
      right,
    ),
  );

/** For operations that need a second right: gets a record only if the scope of that right covers it. */
export const getWithRightOrThrow = <N extends TableName>(
  request: StaffRequest,
  right: Right,
  table: N,
  id: string,
): RecordOf<N> => limitFirmToRight(request, right).getEditableOrThrow(table, id);

/** Whether a staff member other than the caller can see a record. */
export function canSeeRecord(
  firm: UnrestrictedFirm,
  memberId: string,
  table: TableName,
  id: string,
): boolean {
  const member = firm.get("staff", memberId);
  if (!member) return false;
  const { right } = getVisibilityRule(table);
  if (right && !getGrantedScope(getStaffRights(firm, member), right)) return false;
  return limitFirmToMember(firm, member, "anyStaff").get(table, id) !== undefined;
}

const getVisibilityRule = (table: TableName): VisibilityRule => tableOf(table).visibility!;
