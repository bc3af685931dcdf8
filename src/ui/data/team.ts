import { keepPreviousData, useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import type { PageInput } from "@/contract/registry";
import type { AssignableUser } from "@/contract/team";
import { NO_OPTIONS, type SelectOption } from "@/ui/kit/fields/selectOptions";
import { compareNames, fullName } from "@/ui/kit/words";
import { useAuthStore, usePermissions } from "./authStore";
import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { byId, useChange } from "./engine/useChange";
import { everyPage, wholeList } from "./engine/wholeList";

const teamHttpSource = {
  list: (q?: string) => everyPage((place) => callApi("team.list", { ...place, q })),
  stipendReport: async () => (await callApi("team.stipendReport", {})).items,
};

/** One member's whole record. Everybody may read his own, whatever he sees of others. */
export function useEmployeeDetail(id?: string) {
  const ownId = useAuthStore(({ userId }) => userId);
  const read = (of: string) => (of === ownId ? callApi("team.me", {}) : callApi("team.get", { id: of }));
  return useById(["team", "detail"], read, id);
}

const employeesQuery = wholeList(["employees", "list"], async () => ({ items: await teamHttpSource.list() }));

/** The whole staff, as far as the user may see it. Nothing is asked for when he may see nobody. */
export const useEmployees = () =>
  useQuery({ ...employeesQuery, enabled: usePermissions().can("team", "view") });

/** The staff for its own screen. A search finds parts of names, addresses and numbers. */
export function useRosterMembers(search: string) {
  const { can } = usePermissions();
  const userId = useAuthStore((store) => store.userId);
  const mayView = can("team", "view");
  const everybody = useQuery({ ...employeesQuery, enabled: mayView && !search });
  const found = useQuery({
    queryKey: ["employees", "search", search],
    queryFn: () => teamHttpSource.list(search),
    enabled: mayView && search !== "",
    placeholderData: keepPreviousData,
  });
  // Whoever may see nobody else sees himself.
  const own = useEmployeeDetail(mayView ? undefined : userId);
  if (!mayView) return { ...own, data: own.data && [own.data] };
  return search ? found : everybody;
}

export const assignableUsersQuery = wholeList(["team", "assignable"], () =>
  callApi("team.listAssignableUsers", {}),
);

/** Whom one may give work to. Every user may read it, unlike the staff records. */
export const useAssignableUsers = () => useQuery(assignableUsersQuery);

/** What everybody who works here earns a month. */
export const useStipendReport = () =>
  useQuery({ queryKey: ["team", "stipendReport"], queryFn: teamHttpSource.stipendReport });

/** What one of the staff is called, also after he has left, for whoever may see the staff. */
export function useMemberName(id?: string): string | undefined {
  const { data: staff, isLoading } = useEmployees();
  const assignable = useAssignableUsers().data;
  const isMeant = (member: { id: string }) => member.id === id;
  const member = assignable?.find(isMeant) ?? staff?.find(isMeant);
  if (member) return fullName(member);
  return assignable && !isLoading ? "Someone" : undefined;
}

const asOptions = (staff: AssignableUser[]): SelectOption[] =>
  staff.map((member) => ({ value: member.id, label: fullName(member) }));
/** To choose one of them. */
export const useAssignableOptions = () =>
  useQuery({ ...assignableUsersQuery, select: asOptions }).data ?? NO_OPTIONS;

/** Who of those chosen still works here. Others are out of the form's sight: they can't be taken back, and are refused. */
export function useStillAssignable() {
  const staff = useAssignableUsers().data;
  return (ids: readonly string[]) => ids.filter((id) => !staff || staff.some((member) => member.id === id));
}

interface Named {
  id: string;
  name: string;
}
/** To ask for the records of one of them: also of whoever has left since, and is only `named` by some. */
export function usePeopleOptions(named: readonly Named[]): readonly SelectOption[] {
  const staff = useAssignableOptions();
  return useMemo(() => {
    const options = new Map(named.map(({ id, name }) => [id, { value: id, label: name }]));
    for (const option of staff) options.set(option.value, option);
    return [...options.values()].sort((one, other) => compareNames(one.label, other.label));
  }, [named, staff]);
}

export const useAddStaff = () => useChange("team.addStaff");
export const useImportStaff = () =>
  useChange("team.import", (send, rows: PageInput<"team.import">["rows"]) => send({ rows }));
export const useUpdateEmployee = () => useChange("team.update");
/** The member is signed out at once, and can't sign in until he is let in again. */
export const useDeactivateStaff = () => useChange("team.deactivate", byId);
export const useReactivateStaff = () => useChange("team.reactivate", byId);
/** His open tasks and leads and his clients go to `reassignToUserId`, or to nobody. */
export const useDeleteStaff = () =>
  useChange("team.delete", (send, leaver: PageInput<"team.delete">) => send(leaver), { isAwaited: false });
