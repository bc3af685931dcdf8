import { useState } from "react";
import type { TeamMember } from "@/contract/team";
import { useRosterMembers } from "@/ui/data/team";
import { useDebouncedText } from "@/ui/records/useDebouncedText";
import { useList } from "@/ui/records/useList";
import { STAFF_STATUS } from "./teamColumns";

const FILTERS = {
  standing: {
    getValues: ({ status }: TeamMember) =>
      status === "suspended" || status === "disabled" ? STAFF_STATUS[status].label : "Active",
  },
  department: { getValues: ({ department }: TeamMember) => department },
  role: { getValues: ({ role }: TeamMember) => role },
};
/** The server has searched already. */
const NO_TEXT = () => [];

/** The staff, as it was searched for. The server is asked once the user pauses. */
export function useRoster() {
  const [search, setSearch] = useState("");
  const query = useRosterMembers(useDebouncedText(search.trim()));
  const list = useList(query.data, { getSearchTexts: NO_TEXT, filters: FILTERS, pageSize: 50 });
  return { search, setSearch, query, list };
}
export type Roster = ReturnType<typeof useRoster>;
