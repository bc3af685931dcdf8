import { useQuery } from "@tanstack/react-query";
import { useAuthStore } from "./authStore";
import { callApi } from "./callApi";
import { useById } from "./useById";
import { everyPage, wholeList } from "./wholeList";

const teamHttpSource = {
  list: () => everyPage((place) => callApi("team.list", place)),
  listAssignable: async () => (await callApi("team.listAssignableUsers", {})).items,
};

/** One member's whole record. Everybody may read his own, whatever he sees of others. */
export function useEmployeeDetail(id?: string) {
  const ownId = useAuthStore(({ userId }) => userId);
  const read = (of: string) => (of === ownId ? callApi("team.me", {}) : callApi("team.get", { id: of }));
  return useById(["team", "detail"], read, id);
}

const employeesQuery = wholeList(["employees", "list"], teamHttpSource.list);

/** The whole staff, as far as the user may see it. */
export const useEmployees = () => useQuery(employeesQuery);

export const assignableUsersQuery = wholeList(["team", "assignable"], teamHttpSource.listAssignable);

/** Whom one may give work to. Every user may read it, unlike the staff records. */
export const useAssignableUsers = () => useQuery(assignableUsersQuery);
