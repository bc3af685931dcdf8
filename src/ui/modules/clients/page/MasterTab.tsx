import { Building2, FileText, Pencil, Plus, ReceiptIndianRupee } from "lucide-react";
import { useState } from "react";
import type { ClientRecord } from "@/ui/data/clients";
import { Button } from "@/ui/kit/Button";
import { formatDateOnly, formatDateTime } from "@/ui/kit/dates";
import { Icon } from "@/ui/kit/Icon";
import { InfoCard } from "@/ui/kit/InfoCard";
import { InfoRow } from "@/ui/kit/InfoRow";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { formatMobile } from "@/ui/kit/text";
import { GstStatusBadge } from "@/ui/modules/clients/StatusBadges";
import { BusinessInfoDialog } from "./BusinessInfoDialog";
import { GstDialog } from "./GstDialog";
import { OTHER_FIELDS, OtherDetailsDialog } from "./OtherDetailsDialog";

const DIALOGS = { business: BusinessInfoDialog, gst: GstDialog, other: OtherDetailsDialog };

/** The client's master data: business info, GST details and registration numbers. */
export function MasterTab({ client }: { client: ClientRecord }) {
  const [editing, setEditing] = useState<keyof typeof DIALOGS>();
  const EditingDialog = editing && DIALOGS[editing];

  return (
    <div className="grid grid-cols-[repeat(auto-fit,minmax(min(420px,100%),1fr))] gap-4">
      <InfoCard icon={Building2} hue="blue" title="Business Info" onEdit={() => setEditing("business")}>
        <InfoRow label="Business Name" value={client.businessName} />
        <InfoRow label="Legal Name" value={client.legalName} />
        <InfoRow label="Entity Type" value={client.businessEntity} />
        <InfoRow label="Contact" value={client.contactName} />
        <InfoRow label="Unique ID" value={client.clientCode} mono />
        <InfoRow label="Client Since" value={formatDateOnly(client.creationDate)} />
        <InfoRow label="Mobile" value={client.mobile && formatMobile(client.mobile)} mono />
        <InfoRow label="Email" value={client.email} />
        <InfoRow label="Referred By" value={client.referredBy} />
        <InfoRow label="Source" value={client.source} />
        <InfoRow label="Labels" value={<Labels />} />
        <InfoRow label="Address Line 1" value={client.addressLine1} />
        <InfoRow label="Address Line 2" value={client.addressLine2} />
        <InfoRow label="City" value={client.city} />
        <InfoRow label="State" value={client.state} />
        <InfoRow label="Country" value={client.country} />
        <InfoRow label="Pincode" value={client.pincode} mono />
        <InfoRow label="Place of Supply" value={client.placeOfSupply} />
      </InfoCard>
      <div className="flex flex-col gap-4">
        <InfoCard
          icon={ReceiptIndianRupee}
          hue="purple"
          title="GST Details"
          action={
            <Button size="sm" variant="ghost" onClick={() => setEditing("gst")}>
              <Icon icon={client.gstin ? Pencil : Plus} size={13} />
              {client.gstin ? "Update GSTIN" : "Add GSTIN"}
            </Button>
          }
        >
          <InfoRow label="GSTIN" value={client.gstin} mono />
          <InfoRow
            label="GST Status"
            value={client.gstStatus && <GstStatusBadge status={client.gstStatus} />}
          />
          <InfoRow label="Type" value={client.gstType} />
          <InfoRow label="GST Registration Date" value={client.gstRegistrationDate} />
          <InfoRow
            label="Last Updated"
            value={client.gstVerifiedAt && formatDateTime(client.gstVerifiedAt)}
          />
          <InfoRow label="Preference" value={client.gstPreference} />
        </InfoCard>
        <InfoCard
          icon={FileText}
          hue="orange"
          title="Other Details"
          onEdit={() => setEditing("other")}
          className="flex-1"
        >
          {OTHER_FIELDS.map(({ name, label }) =>
            name === "dobDoi" ? (
              <InfoRow key={name} label={label} value={client.dobDoi && formatDateOnly(client.dobDoi)} />
            ) : (
              <InfoRow key={name} label={label} value={client[name]} mono />
            ),
          )}
        </InfoCard>
      </div>
      {EditingDialog && <EditingDialog client={client} onClose={() => setEditing(undefined)} />}
    </div>
  );
}

const Labels = () => (
  <span className="flex items-center gap-2">
    <em className="text-faint">No labels</em>
    <button
      type="button"
      aria-label="Add label"
      onClick={() => showComingSoonToast("Add label")}
      className="rounded-full border border-input border-dashed px-2 font-semibold text-muted text-tiny leading-5 hover:text-primary focus-visible:-outline-offset-2"
    >
      + Add
    </button>
  </span>
);
