import { BadgeCheck, Clock, Key, Pencil, Plus, SlidersHorizontal, TriangleAlert } from "lucide-react";
import { useMemo, useState } from "react";
import type { ClientPassword } from "@/contract/clientPasswords";
import { passwordAge } from "@/rules/passwords/passwordAge";
import { useClientPasswords } from "@/ui/data/clientPasswords";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { ComingSoonFields } from "@/ui/kit/fields/ComingSoonFields";
import { FormField } from "@/ui/kit/fields/FormField";
import { Select } from "@/ui/kit/fields/Select";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { startOfMinute, useClockValue } from "@/ui/kit/useClockValue";
import { AddPasswordDialog } from "@/ui/modules/passwords/form/AddPasswordDialog";
import { openPassword } from "@/ui/modules/passwords/openPassword";
import { PageActions } from "@/ui/navigation/PageActions";
import { ListToolbar } from "@/ui/records/ListToolbar";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { useList } from "@/ui/records/useList";
import { useSelection } from "@/ui/records/useSelection";
import { useSortedByClientName } from "@/ui/records/useSortedByClientName";
import { passwordRegisterColumns } from "./passwordColumns";

const getSearchTexts = ({ clientName, clientCode, masterName, username }: ClientPassword) => [
  clientName,
  clientCode,
  masterName,
  username,
];

/** Each card above the list counts the passwords of one kind. Whether a password is stale depends on the time. */
const createFilters = (now: number) => ({
  kind: {
    getValues: ({ masterIsDefault, linkStatus, updatedAt }: ClientPassword) => {
      const { isStale, isVeryOld } = passwordAge(updatedAt, now);
      return [masterIsDefault && "default", linkStatus, isStale && "stale", isVeryOld && "very old"];
    },
  },
});

/**
 * The list recalculates the age of the passwords once a minute. It uses the end of the minute, so that a password that
 * becomes stale during this minute is already counted.
 */
const endOfMinute = (now: number) => startOfMinute(now) + 60 * 1000;

/** The register of the clients' logins for portals. */
export function PasswordsListView() {
  const query = useClientPasswords();
  const passwords = useSortedByClientName(query.data);
  const now = useClockValue(endOfMinute);
  const filters = useMemo(() => createFilters(now), [now]);
  const list = useList(passwords, { getSearchTexts, filters });
  const selection = useSelection(passwords);
  const [isAdding, setIsAdding] = useState(false);
  const [editedId, setEditedId] = useState<string>();

  const { data: filteredPasswords, page } = list.tableProps;
  // On each page of the table, only the first row of a client shows the client's name in bold.
  const rowsWithRepeatedClient = useMemo(
    () =>
      new Set(
        filteredPasswords.filter(
          ({ clientId }, index) =>
            index % page.pageSize > 0 && filteredPasswords[index - 1].clientId === clientId,
        ),
      ),
    [filteredPasswords, page.pageSize],
  );

  return (
    <ScreenBody>
      <PageActions>
        <Button onClick={() => showComingSoonToast("Export passwords")}>Export</Button>
        <Button onClick={() => showComingSoonToast("Import passwords")}>Import</Button>
        <Button variant="primary" onClick={() => setIsAdding(true)}>
          <Icon icon={Plus} size={14} />
          Add password
        </Button>
      </PageActions>

      <StatCardStrip
        items={[
          { label: "Total", icon: Key, ...list.cardProps("kind") },
          {
            label: "Default Master",
            icon: BadgeCheck,
            tone: "success",
            ...list.cardProps("kind", "default"),
          },
          { label: "Manual", icon: Pencil, tone: "neutral", ...list.cardProps("kind", "Manual") },
          { label: "Stale 90d+", icon: Clock, tone: "warning", ...list.cardProps("kind", "stale") },
          {
            label: "Very Old 180d+",
            icon: TriangleAlert,
            tone: "danger",
            ...list.cardProps("kind", "very old"),
          },
        ]}
      />

      <ListToolbar list={list} placeholder="Search client, ID, portal, user…">
        <Button size="sm" onClick={() => showComingSoonToast("Get extension")}>
          Get Extension
        </Button>
        <div className="ml-auto flex items-center gap-2">
          <ComingSoonFields>
            <FormField label="Group by" isLabelAfter className="*:flex-row-reverse">
              <div className="w-33">
                <Select value="None" options={optionsFromNames(["None", "Client", "Master"])} />
              </div>
            </FormField>
          </ComingSoonFields>
          <IconButton
            icon={SlidersHorizontal}
            variant="secondary"
            size="icon"
            title="Filter"
            onClick={() => showComingSoonToast("Filter passwords")}
          />
        </div>
      </ListToolbar>

      <DataTable
        columns={passwordRegisterColumns(
          ({ id }) => setEditedId(id),
          (password) => rowsWithRepeatedClient.has(password),
        )}
        {...list.tableProps}
        {...selection.tableProps}
        onRowClick={openPassword}
        fillHeight
        emptyState={
          <QueryState query={query} noun="passwords">
            <EmptyState
              icon={Key}
              title="No passwords saved"
              description="Store client portal credentials securely with access logged on every reveal."
              action={
                <Button variant="primary" onClick={() => setIsAdding(true)}>
                  Add Password
                </Button>
              }
            />
          </QueryState>
        }
      />

      {isAdding && <AddPasswordDialog onClose={() => setIsAdding(false)} />}
      <OpenRecord key={editedId} record={passwords?.find(({ id }) => id === editedId)} noun="password">
        {(password) => <AddPasswordDialog editing={password} onClose={() => setEditedId(undefined)} />}
      </OpenRecord>
    </ScreenBody>
  );
}
