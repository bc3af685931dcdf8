import { IndianRupee, Megaphone, Phone, User } from "lucide-react";
import { type ReactNode, useState } from "react";
import type { Lead } from "@/contract/leads";
import { isLost, isOpen } from "@/rules/leads/pipeline";
import { usePermissions } from "@/ui/data/authStore";
import { leadName, useDeleteLead, useLeadSettings, useUpdateLead } from "@/ui/data/leads";
import { useMasterDataAdd } from "@/ui/data/settings";
import { Avatar } from "@/ui/kit/Avatar";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { Select } from "@/ui/kit/fields/Select";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { formatAmount } from "@/ui/kit/numbers";
import { DropdownMenuItem } from "@/ui/kit/overlays/DropdownMenu";
import { MoreMenu } from "@/ui/kit/overlays/MoreMenu";
import { formatMobile, initialsOf } from "@/ui/kit/text";
import { AddLeadDialog } from "@/ui/modules/leads/form/AddLeadDialog";
import { useShellStore } from "@/ui/navigation/shellStore";
import { useBack } from "@/ui/navigation/useBack";
import { useTabTitle } from "@/ui/navigation/useTabTitle";
import { useSaving } from "@/ui/records/useSaving";
import { MarkLeadLostDialog } from "./MarkLeadLostDialog";
import { PipelineStages } from "./PipelineStages";

/** The lead's name, status and stage, with the buttons to change, convert and delete the lead. */
export function LeadHeader({ lead, children }: { lead: Lead; children: ReactNode }) {
  const { id, status, stage, email, state, mobile } = lead;
  const name = leadName(lead);
  useTabTitle(name);
  const { goBack, label } = useBack();
  const { can } = usePermissions();
  const { statuses } = useLeadSettings();
  const addStatus = useMasterDataAdd("lead_statuses", "status", "stage");
  const [openDialog, setOpenDialog] = useState<"edit" | "lost">();
  const closeDialog = () => setOpenDialog(undefined);

  const statusChange = useSaving(useUpdateLead().mutateAsync, { errorTitle: "Could not update lead" });
  const { save: deleteLead } = useSaving(useDeleteLead().mutateAsync, {
    successMessage: "Lead deleted",
    errorTitle: "Could not delete lead",
    close: goBack,
  });
  const canConvert = !lead.convertedClientId && can("clients", "create");
  const openConversion = () =>
    useShellStore.getState().openView({ kind: "convertLeadToClient", leadId: id }, "Convert to Client");

  return (
    <DetailHeader
      title={name}
      subtitle={<p className="wrap-anywhere">{[email, state].filter(Boolean).join(" · ")}</p>}
      onBack={goBack}
      backLabel={label}
      leading={<Avatar size={56} initials={initialsOf(name)} />}
      chips={
        <>
          <Badge variant="blue">{stage}</Badge>
          <Badge variant={isLost(lead) ? "danger" : "purple"}>{status}</Badge>
        </>
      }
      meta={[
        { icon: User, hue: "blue", label: "Contact", value: lead.contactPersonName },
        { icon: Phone, hue: "teal", label: "Mobile", value: mobile && formatMobile(mobile) },
        {
          icon: IndianRupee,
          hue: "green",
          label: "Deal value",
          value: formatAmount(lead.dealValue || undefined),
        },
        { icon: Megaphone, hue: "orange", label: "Source", value: lead.source },
      ]}
      actions={
        <>
          <div className="w-28 [&>button]:h-7.5 [&>button]:font-semibold [&>button]:text-control">
            <Select
              aria-label="Status"
              options={optionsFromNames(
                statuses.map((option) => option.label),
                status,
              )}
              value={status}
              disabled={statusChange.isSaving}
              onValueChange={(newStatus) => statusChange.save({ id, status: newStatus })}
              addNew={addStatus}
            />
          </div>
          {isOpen(lead) && (
            <Button variant="danger" onClick={() => setOpenDialog("lost")}>
              Lost Lead
            </Button>
          )}
          {canConvert && (
            <Button variant="primary" onClick={openConversion}>
              Convert to Client
            </Button>
          )}
          <Button onClick={() => setOpenDialog("edit")}>Edit</Button>
          <MoreMenu label="More">
            <DropdownMenuItem danger onSelect={() => deleteLead(id)}>
              Delete Lead
            </DropdownMenuItem>
          </MoreMenu>
        </>
      }
    >
      <PipelineStages lead={lead} onConvert={canConvert ? openConversion : undefined} />
      {children}
      {openDialog === "edit" && <AddLeadDialog editing={lead} onClose={closeDialog} />}
      {openDialog === "lost" && <MarkLeadLostDialog leadId={id} onClose={closeDialog} />}
    </DetailHeader>
  );
}
