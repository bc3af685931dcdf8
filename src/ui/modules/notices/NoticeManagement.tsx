import { Megaphone } from "lucide-react";
import { useState } from "react";
import { useNotices } from "@/ui/data/notices";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { formatDateOnly } from "@/ui/kit/dates";
import { EmptyState } from "@/ui/kit/EmptyState";
import { HUE_CYCLE } from "@/ui/kit/hues";
import { IconTile } from "@/ui/kit/IconTile";
import { pluralize } from "@/ui/kit/text";
import { NoticeDialog } from "@/ui/modules/notices/NoticeDialog";
import { NoticeHistoryDialog } from "@/ui/modules/notices/NoticeHistoryDialog";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { SettingsRow } from "@/ui/modules/settings/SettingsRow";
import { QueryState } from "@/ui/records/QueryState";

/** The settings page for notices. It lists those that are on the notice board now. */
export function NoticeManagement() {
  const query = useNotices();
  const [openDialog, setOpenDialog] = useState<"new" | "history">();
  const closeDialog = () => setOpenDialog(undefined);
  return (
    <SettingsCard
      title={query.data ? pluralize(query.data.length, "active notice") : "Active notices"}
      subtitle="Currently visible on the Home notice board"
      icon={Megaphone}
      hue="orange"
      actions={
        <>
          <Button onClick={() => setOpenDialog("history")}>View History</Button>
          <Button variant="primary" onClick={() => setOpenDialog("new")}>
            Post a Notice
          </Button>
        </>
      }
    >
      <QueryState query={query} noun="notices">
        {query.data?.length === 0 && (
          <EmptyState
            icon={Megaphone}
            title="No active notices"
            description="Post one to show it on everyone's Home."
          />
        )}
        <ul>
          {query.data?.map(({ id, title, body, expiresOn }, index) => (
            <SettingsRow
              key={id}
              leading={<IconTile icon={Megaphone} hue={HUE_CYCLE[index % HUE_CYCLE.length]} size={34} />}
              title={title}
              subtitle={body}
              trailing={expiresOn && <Badge variant="orange">Expires {formatDateOnly(expiresOn)}</Badge>}
            />
          ))}
        </ul>
      </QueryState>
      {openDialog === "new" && <NoticeDialog onClose={closeDialog} />}
      {openDialog === "history" && <NoticeHistoryDialog onClose={closeDialog} />}
    </SettingsCard>
  );
}
