import type { InvoiceStatus } from "@/contract/constants/invoices";
import type { InvoiceLineItem } from "@/contract/invoices";
import type { Service } from "@/contract/services";
import { financialYearOfPeriod, frequencyOfPeriod, periodOptionsFor } from "@/rules/invoices/linePeriods";
import type { SelectOption } from "@/ui/kit/fields/selectOptions";
import { fieldsFor, localField, type StoredFields } from "@/ui/records/fieldsFor";

type LineInput = Omit<InvoiceLineItem, "id" | "amount" | "total" | "sortOrder">;

/** A line in the invoice form. The fields that it adds to `LineInput` aren't sent to the server. */
export interface EditorLine extends LineInput {
  key: string;
  /** Whether the line is an expense that the client reimburses. It has no GST. */
  isReimbursement: boolean;
  /** The financial year whose periods can be selected. Without it, the current year is used. */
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

interface EmptyLineOptions {
  isReimbursement?: boolean;
  taskId?: string;
}

export const emptyLine = ({ isReimbursement = false, taskId }: EmptyLineOptions): EditorLine => ({
  key: crypto.randomUUID(),
  description: "",
  quantity: 1,
  price: 0,
  taskId,
  isReimbursement,
  servicePeriodKey: "N/A",
});

/** Leaves out the values that the server calculates. They would look like changes by another user. */
export const toEditorLine = ({
  id,
  amount: _amount,
  total: _total,
  sortOrder: _sortOrder,
  ...line
}: InvoiceLineItem): EditorLine => ({
  ...line,
  key: id,
  // A line that bills a task is never a reimbursement, even without a tax rate.
  isReimbursement: !line.serviceId && !line.taskId && !line.hsnSac && line.taxRatePercent === undefined,
  fyYear: financialYearOfPeriod(line.servicePeriodKey),
});

export const toInvoiceFormFields = ({ lineItems, ...stored }: StoredFields<typeof invoiceFormFields>) => ({
  ...stored,
  ...(Array.isArray(lineItems) && { lineItems: lineItems.map(toEditorLine) }),
});

/** The values that a line gets when the user selects a service. If the user selects "None", they are cleared. */
export const lineValuesFor = (service: Service | undefined): Partial<EditorLine> => ({
  serviceId: service?.id,
  description: service?.name ?? "",
  hsnSac: service?.sacCode,
  price: service?.fee ?? 0,
  taxRatePercent: service?.taxRatePercent,
});

/** The services that can be selected for a line. If its service was deleted, the option shows the line's description. */
export function serviceOptionsFor(
  { serviceId, description }: Pick<LineInput, "serviceId" | "description">,
  services: readonly Service[],
): SelectOption[] {
  const options = services.map(({ id, name }) => ({ value: id, label: name }));
  if (!serviceId) return options;
  const isListed = services.some(({ id }) => id === serviceId);
  return [
    { value: "", label: "None" },
    ...options,
    ...(isListed ? [] : [{ value: serviceId, label: description }]),
  ];
}

export const lineFrequencyOf = ({ complianceFrequency, servicePeriodKey }: LineInput): string =>
  complianceFrequency ?? frequencyOfPeriod(servicePeriodKey);

/** The changes to a line when the user selects a frequency. They include the first period with this frequency. */
export const lineChangesForFrequency = (fyYear: number, frequency: string): Partial<EditorLine> => ({
  fyYear,
  complianceFrequency: frequency,
  servicePeriodKey: periodOptionsFor(fyYear, frequency)[0].value,
});

/** The changes to a line when the user selects a financial year. They include the first period of the year. */
export const lineChangesForYear = (line: EditorLine, fyYear: number): Partial<EditorLine> => ({
  fyYear,
  servicePeriodKey: periodOptionsFor(fyYear, lineFrequencyOf(line))[0].value,
});

/** Whether there is at least one line, and all lines have a description and a quantity. */
export const areLinesComplete = (lines: readonly { description: string; quantity?: unknown }[]): boolean =>
  lines.length > 0 && lines.every(({ description, quantity }) => description.trim() && Number(quantity) > 0);
