import { BadgeCheck, Building2, CalendarCheck, CalendarClock, Hash } from "lucide-react";
import { useState } from "react";
import type { License } from "@/contract/licenses";
import { useDeleteLicense, useLicensesList } from "@/ui/data/licenses";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { DetailRow } from "@/ui/kit/DetailRow";
import { formatDateOnly } from "@/ui/kit/dates";
import { IconTile } from "@/ui/kit/IconTile";
import { codeColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { WebLink } from "@/ui/kit/WebLink";
import { AddLicenseDialog } from "@/ui/modules/licenses/form/AddLicenseDialog";
import { openLicense } from "@/ui/modules/licenses/openLicense";
import { useBack } from "@/ui/navigation/useBack";
import { useTabTitle } from "@/ui/navigation/useTabTitle";
import { ExpiryBadge, expiryColumn, expiryStatusColumn } from "@/ui/records/expiryColumns";
import { ListedRecord } from "@/ui/records/OpenRecord";
import { RecordDetailActions } from "@/ui/records/RecordDetailActions";
import { RecordDetailPage } from "@/ui/records/RecordDetailPage";

const OTHERS_COLUMNS: TableColumn<License>[] = [
  codeColumn("Registration No", ({ registrationNo }) => registrationNo, { width: 150 }),
  expiryColumn("Expiry"),
  expiryStatusColumn(),
];

export function LicenseDetailView({ licenseId }: { licenseId: string }) {
  const query = useLicensesList();
  return (
    <ListedRecord query={query} id={licenseId} noun="license">
      {(license) => (
        <LicensePage
          license={license}
          clientLicenses={query.data?.filter(({ clientId }) => clientId === license.clientId) ?? [license]}
        />
      )}
    </ListedRecord>
  );
}

function LicensePage({ license, clientLicenses }: { license: License; clientLicenses: License[] }) {
  const { id, licenseName, clientName, registrationNo, issuedDate, expiryDate, status, url } = license;
  useTabTitle(licenseName);
  const { goBack, label } = useBack();
  const [isEditing, setIsEditing] = useState(false);
  const deleteLicense = useDeleteLicense().mutateAsync;

  return (
    <>
      <DetailHeader
        title={licenseName}
        onBack={goBack}
        backLabel={label}
        leading={<IconTile icon={BadgeCheck} hue="teal" size={56} />}
        chips={<ExpiryBadge status={status} />}
        meta={[
          { icon: Building2, hue: "blue", label: "Client", value: clientName },
          { icon: Hash, hue: "purple", label: "Registration No", value: registrationNo },
          { icon: CalendarCheck, hue: "teal", label: "Issued", value: formatDateOnly(issuedDate) },
          { icon: CalendarClock, hue: "orange", label: "Expiry", value: formatDateOnly(expiryDate) },
        ]}
        actions={
          <RecordDetailActions
            noun="license"
            onEdit={() => setIsEditing(true)}
            onDelete={() => deleteLicense(id)}
            onDeleted={goBack}
          />
        }
      />
      <RecordDetailPage
        entityType="license"
        id={id}
        detailsTitle="License Info"
        details={
          <>
            <DetailRow label="Client">{clientName}</DetailRow>
            <DetailRow label="License Name">{licenseName}</DetailRow>
            <DetailRow label="Registration No">
              {registrationNo && <span className="font-mono">{registrationNo}</span>}
            </DetailRow>
            <DetailRow label="Issued">
              <span className="font-mono">{formatDateOnly(issuedDate)}</span>
            </DetailRow>
            <DetailRow label="Expiry">
              <span className="font-mono">{formatDateOnly(expiryDate)}</span>
            </DetailRow>
            <DetailRow label="URL">{url && <WebLink address={url} />}</DetailRow>
          </>
        }
        otherRecordsTitle={`All Licenses — ${clientName}`}
        records={clientLicenses}
        nameHeader="License Name"
        getName={(other) => other.licenseName}
        columns={OTHERS_COLUMNS}
        onOpen={openLicense}
      />
      {isEditing && <AddLicenseDialog editing={license} onClose={() => setIsEditing(false)} />}
    </>
  );
}
