import { useQuery } from "@tanstack/react-query";
import { callApi } from "./callApi";

const teamHttpSource = {
  listAssignable: async () => (await callApi("team.listAssignableUsers", {})).items,
};

/** Whom one may give work to. Every user may read it, unlike the staff records. */
export const useAssignableUsers = () =>
  useQuery({ queryKey: ["team", "assignable"], queryFn: teamHttpSource.listAssignable });
