import { BadgeCheck, Clock, Key, Pencil, Plus, SlidersHorizontal, TriangleAlert } from "lucide-react";
import { useMemo, useState } from "react";
import type { ClientPassword } from "@/contract/clientPasswords";
import { ageOf } from "@/rules/passwords/age";
import { useClientPasswords } from "@/ui/data/clientPasswords";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { FormField } from "@/ui/kit/fields/FormField";
import { NotYet } from "@/ui/kit/fields/NotYet";
import { Select } from "@/ui/kit/fields/Select";
import { namedOptions } from "@/ui/kit/fields/selectOptions";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { tellComingSoon } from "@/ui/kit/overlays/toastStore";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { fullMinute, useTicking } from "@/ui/kit/useTicking";
import { AddPasswordDialog } from "@/ui/modules/passwords/form/AddPasswordDialog";
import { openPassword } from "@/ui/modules/passwords/openPassword";
import { PageActions } from "@/ui/navigation/PageActions";
import { ListToolbar } from "@/ui/records/ListToolbar";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { useByClient } from "@/ui/records/useByClient";
import { useList } from "@/ui/records/useList";
import { useSelection } from "@/ui/records/useSelection";
import { registerColumns } from "./passwordColumns";

const textOf = ({ clientName, clientCode, masterName, username }: ClientPassword) => [
  clientName,
  clientCode,
  masterName,
  username,
];

/** What a password counts as at an instant: each card above the list counts one kind. */
const filtersAt = (now: number) => ({
  kind: {
    of: ({ masterIsDefault, linkStatus, updatedAt }: ClientPassword) => {
      const { isStale, isVeryOld } = ageOf(updatedAt, now);
      return [masterIsDefault && "default", linkStatus, isStale && "stale", isVeryOld && "very old"];
    },
  },
});

/** None counts late. */
const endOfMinute = (now: number) => fullMinute(now) + 60 * 1000;

/** The clients' logins that the firm keeps, with those to find at a glance that were left unchanged for long. */
export function PasswordsListView() {
  const query = useClientPasswords();
  const passwords = useByClient(query.data);
  const now = useTicking(endOfMinute);
  const filters = useMemo(() => filtersAt(now), [now]);
  const list = useList(passwords, { textOf, filters });
  const selection = useSelection(passwords);
  const [isAdding, setIsAdding] = useState(false);
  const [editedId, setEditedId] = useState<string>();

  const { data: shown, page } = list.table;
  // A client's name is read once on each page.
  const repeated = useMemo(
    () =>
      new Set(
        shown.filter(
          ({ clientId }, index) => index % page.pageSize > 0 && shown[index - 1].clientId === clientId,
        ),
      ),
    [shown, page.pageSize],
  );

  return (
    <ScreenBody>
      <PageActions>
        <Button onClick={() => tellComingSoon("Export passwords")}>Export</Button>
        <Button onClick={() => tellComingSoon("Import passwords")}>Import</Button>
        <Button variant="primary" onClick={() => setIsAdding(true)}>
          <Icon icon={Plus} size={14} />
          Add password
        </Button>
      </PageActions>

      <StatCardStrip
        items={[
          { label: "Total", icon: Key, ...list.card("kind") },
          { label: "Default Master", icon: BadgeCheck, tone: "success", ...list.card("kind", "default") },
          { label: "Manual", icon: Pencil, tone: "neutral", ...list.card("kind", "Manual") },
          { label: "Stale 90d+", icon: Clock, tone: "warning", ...list.card("kind", "stale") },
          { label: "Very Old 180d+", icon: TriangleAlert, tone: "danger", ...list.card("kind", "very old") },
        ]}
      />

      <ListToolbar list={list} placeholder="Search client, ID, portal, user…">
        <Button size="sm" onClick={() => tellComingSoon("Get extension")}>
          Get Extension
        </Button>
        <div className="ml-auto flex items-center gap-2">
          <NotYet>
            <FormField label="Group by" isBeside className="*:flex-row-reverse">
              <div className="w-33">
                <Select value="None" options={namedOptions(["None", "Client", "Master"])} />
              </div>
            </FormField>
          </NotYet>
          <IconButton
            icon={SlidersHorizontal}
            variant="secondary"
            size="icon"
            title="Filter"
            onClick={() => tellComingSoon("Filter passwords")}
          />
        </div>
      </ListToolbar>

      <DataTable
        columns={registerColumns(
          ({ id }) => setEditedId(id),
          (password) => repeated.has(password),
        )}
        {...list.table}
        {...selection.table}
        onRowClick={openPassword}
        fillHeight
        emptyState={
          <QueryState query={query} what="passwords">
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
