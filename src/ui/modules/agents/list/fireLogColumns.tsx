import type { AgentFireLogEntry } from "@/contract/agentFireLog";
import type { AgentFireStatus } from "@/contract/constants/agents";
import { MODULE_LABEL, triggerLabel } from "@/rules/agents/labels";
import { badgeColumn, codeColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { formatFiredAt } from "./formatFiredAt";

export const FIRE_STATUS_LABEL: Record<AgentFireStatus, string> = {
  success: "Successful",
  partial: "Partial",
  failed: "Failed",
  skipped: "Skipped",
};

export const FIRE_STATUS_VARIANT = {
  success: "success",
  partial: "warning",
  failed: "danger",
  skipped: "neutral",
} as const;

const channelLabel = ({ channel }: AgentFireLogEntry) => (channel === "email" ? "Email" : channel);

export const fireLogColumns: TableColumn<AgentFireLogEntry>[] = [
  badgeColumn(
    "Status",
    ({ status }) => FIRE_STATUS_LABEL[status],
    ({ status }) => FIRE_STATUS_VARIANT[status],
    { width: 108 },
  ),
  nameColumn("Agent", ({ ruleLabel }) => ruleLabel, { width: 230, pinned: false }),
  textColumn("Client", ({ clientName }) => clientName),
  textColumn("Module", ({ module }) => MODULE_LABEL[module], { width: 78, grows: false }),
  textColumn("Trigger Event", ({ module, triggerEvent }) => triggerLabel(module, triggerEvent), {
    width: 140,
  }),
  textColumn("Channel", channelLabel, { width: 82, grows: false }),
  textColumn("Recipients", ({ recipientLabel, recipientCount }) => recipientLabel ?? String(recipientCount), {
    width: 140,
  }),
  {
    header: "Details",
    width: 250,
    grows: true,
    cell: ({ errorMessage, recipientCount }) => (
      <span
        // Error messages may take two lines.
        className="line-clamp-2 whitespace-normal text-faint text-small leading-4"
        title={errorMessage ?? undefined}
      >
        {errorMessage ?? `Sent to ${recipientCount}`}
      </span>
    ),
  },
  codeColumn("Time", ({ createdAt }) => formatFiredAt(createdAt), { width: 166 }),
];
