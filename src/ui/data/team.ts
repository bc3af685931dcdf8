import { useQuery } from "@tanstack/react-query";
import { callApi } from "./callApi";
import { wholeList } from "./wholeList";

const teamHttpSource = {
  listAssignable: async () => (await callApi("team.listAssignableUsers", {})).items,
};

export const assignableUsersQuery = wholeList(["team", "assignable"], teamHttpSource.listAssignable);

/** Whom one may give work to. Every user may read it, unlike the staff records. */
export const useAssignableUsers = () => useQuery(assignableUsersQuery);
