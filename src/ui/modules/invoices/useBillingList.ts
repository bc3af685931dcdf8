import { useMemo } from "react";
import type { Invoice } from "@/contract/invoices";
import type { Payment } from "@/contract/payments";
import { financialYearOf } from "@/rules/calendar/financialYear";
import { localTodayIso } from "@/ui/kit/dates";
import { type Question, useList } from "@/ui/records/useList";

/** An invoice or a receipt. */
type Billed = Pick<
  Invoice & Payment,
  "id" | "documentNumber" | "clientId" | "clientName" | "billingOrgId" | "billingOrgName"
>;

export type BillingRow<T> = T & { financialYear: string };

const LIST = {
  textOf: ({ clientName, documentNumber }: BillingRow<Billed>) => [clientName, documentNumber],
  filters: {
    billingOrg: { of: ({ billingOrgId }: BillingRow<Billed>) => billingOrgId },
    year: { of: ({ financialYear }: BillingRow<Billed>) => financialYear },
  },
  begin: (question: Question) => ({
    ...question,
    chosen: { year: String(financialYearOf(localTodayIso())) },
  }),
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
export const useBillingList = <T extends Billed>(...documents: Parameters<typeof useBillingRows<T>>) =>
  useList(useBillingRows(...documents), LIST);
