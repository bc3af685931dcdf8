import { useMemo } from "react";
import type { Invoice } from "@/contract/invoices";
import type { Payment } from "@/contract/payments";
import { financialYearOf } from "@/rules/calendar/financialYear";
import { useToday } from "@/ui/kit/useToday";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { useList } from "@/ui/records/useList";

/** An invoice or a receipt. */
type Billed = Pick<
  Invoice & Payment,
  "id" | "documentNumber" | "clientId" | "clientName" | "billingOrgId" | "billingOrgName"
>;

export type BillingRow<T> = T & { financialYear: string };

const LIST = {
  getSearchTexts: ({ clientName, documentNumber }: BillingRow<Billed>) => [clientName, documentNumber],
  filters: {
    billingOrg: { getValues: ({ billingOrgId }: BillingRow<Billed>) => billingOrgId },
  },
};

/** Documents with the year that they belong to. `dayOf` is defined outside of the component. */
export const useBillingRows = <T extends Billed>(
  documents: readonly T[] | undefined,
  dayOf: (document: T) => string,
) =>
  useMemo(
    () =>
      documents?.map(
        (document): BillingRow<T> => ({
          financialYear: String(financialYearOf(dayOf(document))),
          ...document,
        }),
      ),
    [documents, dayOf],
  );

/** Documents of one financial year, found by client, number and billing organisation, for a `BillingToolbar` and a `DataTable`. */
export function useBillingList<T extends Billed>(...documents: Parameters<typeof useBillingRows<T>>) {
  const all = useBillingRows(...documents);
  const [year, setYear] = useStateWithDefault(financialYearOf(useToday()));
  const ofYear = useMemo(
    () => all?.filter(({ financialYear }) => financialYear === String(year)),
    [all, year],
  );
  const list = useList(ofYear, LIST);
  function showYear(chosen: number) {
    setYear(chosen);
    list.changeQuery({ page: { ...list.query.page, pageIndex: 0 } });
  }
  return { ...list, year, showYear };
}
