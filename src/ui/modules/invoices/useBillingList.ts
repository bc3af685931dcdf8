import { useMemo } from "react";
import type { Invoice } from "@/contract/invoices";
import type { Payment } from "@/contract/payments";
import { financialYearOf } from "@/rules/calendar/financialYear";
import { useToday } from "@/ui/kit/useToday";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { useList } from "@/ui/records/useList";

/** An invoice or a receipt. */
type BillingDocument = Pick<
  Invoice & Payment,
  "id" | "documentNumber" | "clientId" | "clientName" | "billingOrgId" | "billingOrgName"
>;

export type BillingRow<T> = T & { financialYear: string };

const LIST_OPTIONS = {
  getSearchTexts: ({ clientName, documentNumber }: BillingRow<BillingDocument>) => [
    clientName,
    documentNumber,
  ],
  filters: {
    billingOrg: { getValues: ({ billingOrgId }: BillingRow<BillingDocument>) => billingOrgId },
  },
};

/** Adds the financial year to each document. Define `getDate` outside of the component, because the rows are memoized. */
export const useBillingRows = <T extends BillingDocument>(
  documents: readonly T[] | undefined,
  getDate: (document: T) => string,
) =>
  useMemo(
    () =>
      documents?.map(
        (document): BillingRow<T> => ({
          financialYear: String(financialYearOf(getDate(document))),
          ...document,
        }),
      ),
    [documents, getDate],
  );

/** Returns the documents of one financial year, with the props for a `BillingToolbar` and a `DataTable`. */
export function useBillingList<T extends BillingDocument>(
  documents: readonly T[] | undefined,
  getDate: (document: T) => string,
) {
  const rows = useBillingRows(documents, getDate);
  const [year, setYear] = useStateWithDefault(financialYearOf(useToday()));
  const rowsOfYear = useMemo(
    () => rows?.filter(({ financialYear }) => financialYear === String(year)),
    [rows, year],
  );
  const list = useList(rowsOfYear, LIST_OPTIONS);
  function selectYear(newYear: number) {
    setYear(newYear);
    list.changeQuery({ page: { ...list.query.page, pageIndex: 0 } });
  }
  return { ...list, year, selectYear };
}
