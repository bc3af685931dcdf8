import { BadgeCheck, CircleCheck, CircleX, Clock, FilePen, type LucideIcon } from "lucide-react";
import { useMemo } from "react";
import type { DscStatus } from "@/contract/constants/dsc";
import type { Dsc } from "@/contract/dsc";
import type { License } from "@/contract/licenses";
import { DSC_LOCATION_FILTERS, EXPIRY_FILTERS } from "@/rules/reports/registerFilters";
import { useDscList } from "@/ui/data/dsc";
import { useLicensesList } from "@/ui/data/licenses";
import type { StatCardItem } from "@/ui/kit/StatCardStrip";
import { openDsc } from "@/ui/modules/dsc/openDsc";
import { type Loaded, type Report, reportOf } from "@/ui/modules/reports/report";
import { code, date, name, type ReportColumn, words } from "@/ui/modules/reports/reportColumns";
import type { ViewDescriptor } from "@/ui/navigation/views";
import { expiryColumn, expiryStatusColumn } from "@/ui/records/expiryColumns";

interface Expiring {
  expiryDate: string;
  status: DscStatus;
}

/** All records of a register, counted by how they stand, and the rows that belong to a report. */
const recordsThat =
  <Row extends Expiring>(
    useRecords: () => Loaded<Row>["query"] & { data: Row[] | undefined },
    belongs: (record: Row) => boolean,
    all: { label: string; icon: LucideIcon },
  ) =>
  (): Loaded<Row> => {
    const query = useRecords();
    const { data } = query;
    return useMemo(() => {
      const records = data ?? [];
      const card = (label: string, icon: LucideIcon, tone: StatCardItem["tone"], counted: DscStatus) => ({
        label,
        icon,
        tone,
        value: records.filter(({ status }) => status === counted).length,
      });
      const figures = [
        { ...all, value: records.length },
        card("Active", CircleCheck, "success", "Active"),
        card("Expiring Soon", Clock, "warning", "Expiring soon"),
        card("Expired", CircleX, "danger", "Expired"),
      ];
      return { rows: records.filter(belongs), query, figures };
    }, [data, query]);
  };

const EXPIRY: ReportColumn<Expiring>[] = [
  { ...expiryColumn("Expiry Date"), exported: ({ expiryDate }) => expiryDate },
  { ...expiryStatusColumn(), exported: ({ status }) => status },
];

const dscReport = (title: string, belongs: (dsc: Dsc) => boolean) =>
  reportOf<Dsc>({
    title: `DSC Register — ${title}`,
    useRows: recordsThat(useDscList, belongs, { label: "Total DSCs", icon: FilePen }),
    columns: [
      name("Client", ({ clientName }) => clientName),
      words("Holder", ({ holderName }) => holderName),
      words("Type", ({ dscType }) => dscType),
      { ...words("Class", ({ dscClass }) => dscClass), width: 90, grows: false },
      words("Location", ({ location }) => location),
      ...EXPIRY,
    ],
    empty: { title: "No DSCs", description: "No digital signatures match this view." },
    onRowClick: openDsc,
  });

const licenseReport = (title: string, belongs: (license: License) => boolean) =>
  reportOf<License>({
    title: `Licenses — ${title}`,
    useRows: recordsThat(useLicensesList, belongs, { label: "Total Licenses", icon: BadgeCheck }),
    columns: [
      name("Client", ({ clientName }) => clientName),
      { ...words("License Name", ({ licenseName }) => licenseName), width: 220 },
      { ...code("Registration No", ({ registrationNo }) => registrationNo), width: 190 },
      date("Issued Date", ({ issuedDate }) => issuedDate),
      ...EXPIRY,
    ],
    empty: { title: "No licenses", description: "No licenses match this view." },
  });

type Filter<Kind> = Extract<ViewDescriptor, { kind: Kind; filter: string }>["filter"];

export const DSC_REPORTS: Record<Filter<"dscRegisterReport">, Report> = {
  active: dscReport("Active", EXPIRY_FILTERS.active),
  expired: dscReport("Expired", EXPIRY_FILTERS.expired),
  office: dscReport("Location: At Office", DSC_LOCATION_FILTERS.office),
  client: dscReport("Location: With Client", DSC_LOCATION_FILTERS.client),
};

export const LICENSE_REPORTS: Record<Filter<"licensesReport">, Report> = {
  active: licenseReport("Active", EXPIRY_FILTERS.active),
  expired: licenseReport("Expired", EXPIRY_FILTERS.expired),
};
