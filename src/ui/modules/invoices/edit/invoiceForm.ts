import type { InvoiceStatus } from "@/contract/constants/invoices";
import type { InvoiceLineItem } from "@/contract/invoices";
import type { Service } from "@/contract/services";
import { financialYearOfPeriod, frequencyOfPeriod, periodOptionsFor } from "@/rules/invoices/linePeriods";
import type { SelectOption } from "@/ui/kit/fields/selectOptions";
import { fieldsFor, localField, type StoredFields } from "@/ui/records/fieldsFor";

type SentLine = Omit<InvoiceLineItem, "id" | "amount" | "total" | "sortOrder">;

/** A line as it is written. What isn't sent of it only tells how it is shown. */
export interface EditorLine extends SentLine {
  key: string;
  /** A cost passed on to the client, without GST. */
  isReimbursement: boolean;
  /** The financial year whose periods are offered, where it isn't today's. */
  fyYear?: number;
}

export const invoiceFields = fieldsFor<"invoices.create" | "invoices.update">()({
  billingOrgId: "",
  clientId: "",
  bankAccountId: null,
  issueDate: "",
  dueDate: "",
  note: "",
  lineItems: [] as EditorLine[],
});
export const invoiceFormFields = { ...invoiceFields, status: localField<InvoiceStatus>("draft") };

interface NewLine {
  isReimbursement?: boolean;
  taskId?: string;
}

export const emptyLine = ({ isReimbursement = false, taskId }: NewLine): EditorLine => ({
  key: crypto.randomUUID(),
  description: "",
  quantity: 1,
  price: 0,
  taskId,
  isReimbursement,
  servicePeriodKey: "N/A",
});

/** Without what the server works out: that changes by itself. */
export const editorLineOf = ({
  id,
  amount: _amount,
  total: _total,
  sortOrder: _place,
  ...line
}: InvoiceLineItem): EditorLine => ({
  ...line,
  key: id,
  // What bills a task is work, though its tax was forgotten.
  isReimbursement: !line.serviceId && !line.taskId && !line.hsnSac && line.taxRatePercent === undefined,
  fyYear: financialYearOfPeriod(line.servicePeriodKey),
});

/** What the form holds of what is stored. */
export const filledBy = ({ lineItems, ...stored }: StoredFields<typeof invoiceFormFields>) => ({
  ...stored,
  ...(Array.isArray(lineItems) && { lineItems: lineItems.map(editorLineOf) }),
});

/** What a line takes over from the service that is chosen for it. With none it is as empty as a new one. */
export const billedAs = (service: Service | undefined): Partial<EditorLine> => ({
  serviceId: service?.id,
  description: service?.name ?? "",
  hsnSac: service?.sacCode,
  price: service?.fee ?? 0,
  taxRatePercent: service?.taxRatePercent,
});

/** The catalogue to choose from. A service that is gone from it goes by what it was billed as. */
export function serviceOptionsFor(
  { serviceId, description }: Pick<SentLine, "serviceId" | "description">,
  services: readonly Service[],
): SelectOption[] {
  const offered = services.map(({ id, name }) => ({ value: id, label: name }));
  if (!serviceId) return offered;
  const isListed = services.some(({ id }) => id === serviceId);
  return [
    { value: "", label: "None" },
    ...offered,
    ...(isListed ? [] : [{ value: serviceId, label: description }]),
  ];
}

export const frequencyOf = ({ complianceFrequency, servicePeriodKey }: SentLine): string =>
  complianceFrequency ?? frequencyOfPeriod(servicePeriodKey);

export const withFrequency = (fyYear: number, frequency: string): Partial<EditorLine> => ({
  fyYear,
  complianceFrequency: frequency,
  servicePeriodKey: periodOptionsFor(fyYear, frequency)[0].value,
});

export const withYear = (line: EditorLine, fyYear: number): Partial<EditorLine> => ({
  fyYear,
  servicePeriodKey: periodOptionsFor(fyYear, frequencyOf(line))[0].value,
});

/** Whether there is something to bill, and every line says what and how much. */
export const isComplete = (lines: readonly { description: string; quantity?: unknown }[]): boolean =>
  lines.length > 0 && lines.every(({ description, quantity }) => description.trim() && Number(quantity) > 0);
