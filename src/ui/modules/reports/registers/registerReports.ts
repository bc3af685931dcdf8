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
import { createTableReport, type Report, type ReportData } from "@/ui/modules/reports/createTableReport";
import {
  type ReportColumn,
  reportCodeColumn,
  reportDateColumn,
  reportNameColumn,
  reportTextColumn,
} from "@/ui/modules/reports/reportColumns";
import type { ViewDescriptor } from "@/ui/navigation/views";
import { expiryColumn, expiryStatusColumn } from "@/ui/records/expiryColumns";

interface ExpiringRecord {
  expiryDate: string;
  status: DscStatus;
}

/** Creates the hook for a report's rows. The figures above them count all records of the register. */
const createUseRegisterRows =
  <Row extends ExpiringRecord>(
    useRecords: () => ReportData<Row>["query"] & { data: Row[] | undefined },
    isIncluded: (record: Row) => boolean,
    totalCard: { label: string; icon: LucideIcon },
  ) =>
  (): ReportData<Row> => {
    const query = useRecords();
    const { data } = query;
    return useMemo(() => {
      const records = data ?? [];
      const createStatusCard = (
        label: string,
        icon: LucideIcon,
        tone: StatCardItem["tone"],
        countedStatus: DscStatus,
      ) => ({
        label,
        icon,
        tone,
        value: records.filter(({ status }) => status === countedStatus).length,
      });
      const figures = [
        { ...totalCard, value: records.length },
        createStatusCard("Active", CircleCheck, "success", "Active"),
        createStatusCard("Expiring Soon", Clock, "warning", "Expiring soon"),
        createStatusCard("Expired", CircleX, "danger", "Expired"),
      ];
      return { rows: records.filter(isIncluded), query, figures };
    }, [data, query]);
  };

const EXPIRY_COLUMNS: ReportColumn<ExpiringRecord>[] = [
  { ...expiryColumn("Expiry Date"), getExportValue: ({ expiryDate }) => expiryDate },
  { ...expiryStatusColumn(), getExportValue: ({ status }) => status },
];

const createDscReport = (title: string, isIncluded: (dsc: Dsc) => boolean) =>
  createTableReport<Dsc>({
    title: `DSC Register — ${title}`,
    useRows: createUseRegisterRows(useDscList, isIncluded, { label: "Total DSCs", icon: FilePen }),
    columns: [
      reportNameColumn("Client", ({ clientName }) => clientName),
      reportTextColumn("Holder", ({ holderName }) => holderName),
      reportTextColumn("Type", ({ dscType }) => dscType),
      { ...reportTextColumn("Class", ({ dscClass }) => dscClass), width: 90, grows: false },
      reportTextColumn("Location", ({ location }) => location),
      ...EXPIRY_COLUMNS,
    ],
    emptyText: { title: "No DSCs", description: "No digital signatures match this view." },
    onRowClick: openDsc,
  });

const createLicenseReport = (title: string, isIncluded: (license: License) => boolean) =>
  createTableReport<License>({
    title: `Licenses — ${title}`,
    useRows: createUseRegisterRows(useLicensesList, isIncluded, {
      label: "Total Licenses",
      icon: BadgeCheck,
    }),
    columns: [
      reportNameColumn("Client", ({ clientName }) => clientName),
      { ...reportTextColumn("License Name", ({ licenseName }) => licenseName), width: 220 },
      { ...reportCodeColumn("Registration No", ({ registrationNo }) => registrationNo), width: 190 },
      reportDateColumn("Issued Date", ({ issuedDate }) => issuedDate),
      ...EXPIRY_COLUMNS,
    ],
    emptyText: { title: "No licenses", description: "No licenses match this view." },
  });

type FilterOf<Kind> = Extract<ViewDescriptor, { kind: Kind; filter: string }>["filter"];

export const DSC_REPORTS: Record<FilterOf<"dscRegisterReport">, Report> = {
  active: createDscReport("Active", EXPIRY_FILTERS.active),
  expired: createDscReport("Expired", EXPIRY_FILTERS.expired),
  office: createDscReport("Location: At Office", DSC_LOCATION_FILTERS.office),
  client: createDscReport("Location: With Client", DSC_LOCATION_FILTERS.client),
};

export const LICENSE_REPORTS: Record<FilterOf<"licensesReport">, Report> = {
  active: createLicenseReport("Active", EXPIRY_FILTERS.active),
  expired: createLicenseReport("Expired", EXPIRY_FILTERS.expired),
};
