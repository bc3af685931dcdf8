import { keepPreviousData, useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import type { RendererInput } from "@/contract/registry";
import type { AssignableUser } from "@/contract/team";
import { OPTIONS_NOT_LOADED, type SelectOption } from "@/ui/kit/fields/selectOptions";
import { compareNames, fullName } from "@/ui/kit/text";
import { callApi } from "./api/callApi";
import { fetchAllPages, fullListQuery } from "./api/fullListQuery";
import { sendId, useApiMutation } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";
import { useAuthStore, usePermissions } from "./authStore";

const teamHttpSource = {
  list: (q?: string) => fetchAllPages((pageInput) => callApi("team.list", { ...pageInput, q })),
  stipendReport: async () => (await callApi("team.stipendReport", {})).items,
};

/** The whole record of a staff member. All users may read their own, even if they can't see other staff members. */
export function useEmployeeDetail(id?: string) {
  const ownId = useAuthStore(({ userId }) => userId);
  const read = (memberId: string) =>
    memberId === ownId ? callApi("team.me", {}) : callApi("team.get", { id: memberId });
  return useQueryById(["team", "detail"], read, id);
}

const employeesQuery = fullListQuery(["employees", "list"], async () => ({
  items: await teamHttpSource.list(),
}));

/** All staff members whom the user may see. Without the right to see any, nothing is loaded. */
export const useEmployees = () =>
  useQuery({ ...employeesQuery, enabled: usePermissions().can("team", "view") });

/** The staff members for the team screen. The search matches parts of names, addresses and numbers. */
export function useRosterMembers(search: string) {
  const { can } = usePermissions();
  const userId = useAuthStore((store) => store.userId);
  const canView = can("team", "view");
  const allMembers = useQuery({ ...employeesQuery, enabled: canView && !search });
  const searchResults = useQuery({
    queryKey: ["employees", "search", search],
    queryFn: () => teamHttpSource.list(search),
    enabled: canView && search !== "",
    placeholderData: keepPreviousData,
  });
  // Users who may not see other staff members see only themselves.
  const own = useEmployeeDetail(canView ? undefined : userId);
  if (!canView) return { ...own, data: own.data && [own.data] };
  return search ? searchResults : allMembers;
}

export const assignableUsersQuery = fullListQuery(["team", "assignable"], () =>
  callApi("team.listAssignableUsers", {}),
);

/** The staff members to whom work can be assigned. Unlike the staff records, all users may read them. */
export const useAssignableUsers = () => useQuery(assignableUsersQuery);

/** The monthly pay of all staff members. */
export const useStipendReport = () =>
  useQuery({ queryKey: ["team", "stipendReport"], queryFn: teamHttpSource.stipendReport });

/** A staff member's name. For former staff members, it is "Someone" if the user may not see the staff records. */
export function useMemberName(id?: string): string | undefined {
  const { data: staff, isLoading } = useEmployees();
  const assignable = useAssignableUsers().data;
  const hasId = (member: { id: string }) => member.id === id;
  const member = assignable?.find(hasId) ?? staff?.find(hasId);
  if (member) return fullName(member);
  return assignable && !isLoading ? "Someone" : undefined;
}

const toOptions = (staff: AssignableUser[]): SelectOption[] =>
  staff.map((member) => ({ value: member.id, label: fullName(member) }));
export const useAssignableOptions = () =>
  useQuery({ ...assignableUsersQuery, select: toOptions }).data ?? OPTIONS_NOT_LOADED;

/**
 * Returns a function that removes former staff members from a selection. Forms don't show them, so the user
 * couldn't remove them, and the server would refuse them.
 */
export function useAssignableIdFilter() {
  const staff = useAssignableUsers().data;
  return (ids: readonly string[]) => ids.filter((id) => !staff || staff.some((member) => member.id === id));
}

interface NamedMember {
  id: string;
  name: string;
}
/**
 * Options for filtering records by staff member. `otherMembers` are those named in the records, who may have left
 * the firm.
 */
export function useStaffFilterOptions(otherMembers: readonly NamedMember[]): readonly SelectOption[] {
  const staff = useAssignableOptions();
  return useMemo(() => {
    const options = new Map(otherMembers.map(({ id, name }) => [id, { value: id, label: name }]));
    for (const option of staff) options.set(option.value, option);
    return [...options.values()].sort((one, other) => compareNames(one.label, other.label));
  }, [otherMembers, staff]);
}

export const useAddStaff = () => useApiMutation("team.addStaff");
export const useImportStaff = () =>
  useApiMutation("team.import", (send, rows: RendererInput<"team.import">["rows"]) => send({ rows }));
export const useUpdateEmployee = () => useApiMutation("team.update");
/** Signs the staff member out immediately, and prevents a new sign-in until they are reactivated. */
export const useDeactivateStaff = () => useApiMutation("team.deactivate", sendId);
export const useReactivateStaff = () => useApiMutation("team.reactivate", sendId);
/** Open tasks, leads and clients are reassigned to `reassignToUserId`, or to no user. */
export const useDeleteStaff = () =>
  useApiMutation("team.delete", (send, leaver: RendererInput<"team.delete">) => send(leaver), {
    waitsForRefresh: false,
  });
