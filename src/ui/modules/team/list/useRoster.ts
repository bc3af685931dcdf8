import { useState } from "react";
import type { TeamMember } from "@/contract/team";
import { useRosterMembers } from "@/ui/data/team";
import { useDebouncedText } from "@/ui/records/useDebouncedText";
import { useList } from "@/ui/records/useList";
import { STAFF_STATUS } from "./teamColumns";

const FILTERS = {
  statusGroup: {
    getValues: ({ status }: TeamMember) =>
      status === "suspended" || status === "disabled" ? STAFF_STATUS[status].label : "Active",
  },
  department: { getValues: ({ department }: TeamMember) => department },
  role: { getValues: ({ role }: TeamMember) => role },
};
/** Nothing is searched here, because the server has already filtered the list by the search text. */
const getSearchTexts = () => [];

/** The staff members that match the search text. The search starts when the user stops typing. */
export function useRoster() {
  const [search, setSearch] = useState("");
  const query = useRosterMembers(useDebouncedText(search.trim()));
  const list = useList(query.data, { getSearchTexts, filters: FILTERS, pageSize: 50 });
  return { search, setSearch, query, list };
}
export type Roster = ReturnType<typeof useRoster>;
