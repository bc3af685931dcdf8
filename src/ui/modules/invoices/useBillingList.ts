import { useMemo } from "react";
import { financialYearOf } from "@/rules/calendar/financialYear";
import { useBillingOrgs } from "@/ui/data/billingOrgs";
import { useClientNames } from "@/ui/data/clients";
import { localTodayIso } from "@/ui/kit/dates";
import { type Question, useList } from "@/ui/records/useList";

/** An invoice or a receipt. */
interface Billed {
  id: string;
  documentNumber: string;
  clientId: string;
  billingOrgId: string;
}

interface Names {
  /** The client's business name. None once he was deleted, and while the names are loaded. */
  clientName: string | undefined;
  billingOrgName: string | undefined;
  financialYear: string;
}

export type BillingRow<T> = T & Names;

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

/** Documents with the names of who was billed by whom. `dayOf` is defined outside of the component. */
export function useBillingRows<T extends Billed>(
  documents: readonly T[] | undefined,
  dayOf: (document: T) => string,
) {
  const clientNames = useClientNames();
  const billingOrgs = useBillingOrgs().data;
  return useMemo(() => {
    const orgNames = new Map(billingOrgs?.map(({ id, legalName }) => [id, legalName]));
    return documents?.map(
      (document): BillingRow<T> => ({
        clientName: clientNames?.get(document.clientId),
        billingOrgName: orgNames.get(document.billingOrgId),
        financialYear: String(financialYearOf(dayOf(document))),
        ...document,
      }),
    );
  }, [documents, clientNames, billingOrgs, dayOf]);
}

/** Documents of one financial year, found by client, number and billing organisation, for a `BillingToolbar` and a `DataTable`. */
export const useBillingList = <T extends Billed>(...documents: Parameters<typeof useBillingRows<T>>) =>
  useList(useBillingRows(...documents), LIST);
