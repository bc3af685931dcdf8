import { Building2, CalendarClock, ShieldCheck, Store } from "lucide-react";
import { useState } from "react";
import type { Dsc } from "@/contract/dsc";
import { useDeleteDsc, useDscList, useRevealDscPassword } from "@/ui/data/dsc";
import { Avatar } from "@/ui/kit/Avatar";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { DetailRow } from "@/ui/kit/DetailRow";
import { formatDateOnly } from "@/ui/kit/dates";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { businessInitials, formatMobile } from "@/ui/kit/text";
import { DscTypeBadge } from "@/ui/modules/dsc/DscTypeBadge";
import { AddDscDialog } from "@/ui/modules/dsc/form/AddDscDialog";
import { openDsc } from "@/ui/modules/dsc/openDsc";
import { useBack } from "@/ui/navigation/useBack";
import { useTabTitle } from "@/ui/navigation/useTabTitle";
import { ExpiryBadge, expiryColumn, expiryStatusColumn } from "@/ui/records/expiryColumns";
import { ListedRecord } from "@/ui/records/OpenRecord";
import { RecordDetailActions } from "@/ui/records/RecordDetailActions";
import { RecordDetailPage } from "@/ui/records/RecordDetailPage";
import { StoredPassword } from "@/ui/records/StoredPassword";

const OTHERS_COLUMNS: TableColumn<Dsc>[] = [
  { header: "DSC Type", width: 156, cell: ({ dscType }) => <DscTypeBadge type={dscType} /> },
  expiryColumn("Expiry"),
  expiryStatusColumn(),
];

export function DscDetailView({ dscId }: { dscId: string }) {
  const query = useDscList();
  return (
    <ListedRecord query={query} id={dscId} noun="DSC">
      {(dsc) => (
        <DscPage
          dsc={dsc}
          clientDscs={query.data?.filter(({ clientId }) => clientId === dsc.clientId) ?? [dsc]}
        />
      )}
    </ListedRecord>
  );
}

function DscPage({ dsc, clientDscs }: { dsc: Dsc; clientDscs: Dsc[] }) {
  const { id, holderName, clientName, displayId, dscType, dscClass, issuedDate, expiryDate, status } = dsc;
  useTabTitle(holderName);
  const { goBack, label } = useBack();
  const [isEditing, setIsEditing] = useState(false);
  const revealPassword = useRevealDscPassword();
  const deleteDsc = useDeleteDsc().mutateAsync;

  return (
    <>
      <DetailHeader
        title={holderName}
        onBack={goBack}
        backLabel={label}
        leading={<Avatar size={56} initials={businessInitials(holderName)} />}
        chips={
          <>
            <span className="rounded-full bg-search px-2 py-px font-medium font-mono text-muted text-tiny">
              {displayId}
            </span>
            <ExpiryBadge status={status} />
            <DscTypeBadge type={dscType} />
          </>
        }
        meta={[
          { icon: Building2, hue: "blue", label: "Client", value: clientName },
          { icon: ShieldCheck, hue: "purple", label: "Class", value: dscClass },
          { icon: CalendarClock, hue: "orange", label: "Expiry", value: formatDateOnly(expiryDate) },
          { icon: Store, hue: "teal", label: "Vendor", value: dsc.vendor },
        ]}
        actions={
          <RecordDetailActions
            noun="DSC"
            onEdit={() => setIsEditing(true)}
            onDelete={() => deleteDsc(id)}
            onDeleted={goBack}
          />
        }
      />
      <RecordDetailPage
        entityType="dsc"
        id={id}
        detailsTitle="Holder Info"
        details={
          <>
            <DetailRow label="Client">{clientName}</DetailRow>
            <DetailRow label="DSC Type">
              <DscTypeBadge type={dscType} />
            </DetailRow>
            <DetailRow label="DSC ID">
              <span className="font-mono">{displayId}</span>
            </DetailRow>
            <DetailRow label="Class">{dscClass}</DetailRow>
            <DetailRow label="Mobile">{dsc.mobile && formatMobile(dsc.mobile)}</DetailRow>
            <DetailRow label="Email">{dsc.email}</DetailRow>
            <DetailRow label="Vendor">{dsc.vendor}</DetailRow>
            <DetailRow label="Location">{dsc.location}</DetailRow>
            <DetailRow label="Issued">{formatDateOnly(issuedDate)}</DetailRow>
            <DetailRow label="Expiry">{formatDateOnly(expiryDate)}</DetailRow>
            <DetailRow label="Password">
              <StoredPassword record={dsc} reveal={revealPassword} />
            </DetailRow>
          </>
        }
        otherRecordsTitle={`All DSCs — ${clientName}`}
        records={clientDscs}
        nameHeader="Holder"
        getName={(other) => other.holderName}
        columns={OTHERS_COLUMNS}
        onOpen={openDsc}
      />
      {isEditing && <AddDscDialog editing={dsc} onClose={() => setIsEditing(false)} />}
    </>
  );
}
