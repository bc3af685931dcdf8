import { Plus, Trash2 } from "lucide-react";
import type { RendererInput } from "@/contract/registry";
import { useServices } from "@/ui/data/services";
import { Button } from "@/ui/kit/Button";
import { AmountInput } from "@/ui/kit/fields/AmountInput";
import { Input } from "@/ui/kit/fields/Input";
import { NumberInput } from "@/ui/kit/fields/NumberInput";
import { Select } from "@/ui/kit/fields/Select";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { lineValuesFor, serviceOptionsFor } from "@/ui/modules/invoices/edit/invoiceForm";

type Line = RendererInput<"recurringInvoiceTemplates.create">["lineItemsTemplate"][number];

export const NEW_LINE: Line = { description: "", quantity: 1, price: 0 };

interface TemplateLinesProps {
  lines: readonly Line[];
  onChange: (lines: Line[]) => void;
  fieldError: (name: string) => string | undefined;
}

const HEADER_CLASSES = "px-2 pb-1 text-left font-semibold text-small text-subtle";

/** The lines that each invoice of a template gets. */
export function TemplateLines({ lines, onChange, fieldError }: TemplateLinesProps) {
  const services = useServices().data ?? [];

  const changeLine = (changedIndex: number, changes: Partial<Line>) =>
    onChange(lines.map((line, index) => (index === changedIndex ? { ...line, ...changes } : line)));

  return (
    <div className="my-4">
      <table className="w-full table-fixed">
        <thead>
          <tr>
            <th className={HEADER_CLASSES}>Service / Description</th>
            <th className={`${HEADER_CLASSES} w-22`}>Qty</th>
            <th className={`${HEADER_CLASSES} w-34`}>Price</th>
            <th className={`${HEADER_CLASSES} w-22`}>Tax %</th>
            <th className="w-10">
              <span className="sr-only">Remove</span>
            </th>
          </tr>
        </thead>
        <tbody className="align-top">
          {lines.map((line, index) => {
            const errorMessage = fieldError(`lineItemsTemplate.${index}`);
            const number = index + 1;
            return (
              // biome-ignore lint/suspicious/noArrayIndexKey: these lines have no id
              <tr key={index} className="border-faintest border-t *:px-1 *:py-2">
                <td>
                  <div className="grid gap-1.5">
                    <Select
                      aria-label={`Service of line ${number}`}
                      isSearchable
                      placeholder="Service name (optional)"
                      options={serviceOptionsFor(line, services)}
                      value={line.serviceId ?? ""}
                      onValueChange={(id) => {
                        const service = services.find((each) => each.id === id);
                        if (service || !id) changeLine(index, lineValuesFor(service));
                      }}
                    />
                    <Input
                      aria-label={`Description of line ${number}`}
                      placeholder="Description"
                      maxLength={500}
                      value={line.description}
                      onChange={(event) => changeLine(index, { description: event.target.value })}
                    />
                    {errorMessage && <p className="text-danger text-small">{errorMessage}</p>}
                  </div>
                </td>
                <td>
                  <NumberInput
                    aria-label={`Quantity of line ${number}`}
                    min={0}
                    step="any"
                    value={Number(line.quantity)}
                    onValueChange={(quantity) => changeLine(index, { quantity })}
                  />
                </td>
                <td>
                  <AmountInput
                    aria-label={`Price of line ${number}`}
                    value={Number(line.price)}
                    onValueChange={(price) => changeLine(index, { price })}
                  />
                </td>
                <td>
                  <NumberInput
                    aria-label={`Tax rate of line ${number}`}
                    min={0}
                    max={100}
                    step="any"
                    emptyValue={null}
                    value={line.taxRatePercent === undefined ? null : Number(line.taxRatePercent)}
                    onValueChange={(rate) => changeLine(index, { taxRatePercent: rate ?? undefined })}
                  />
                </td>
                <td className="pt-3!">
                  <IconButton
                    icon={Trash2}
                    color="danger"
                    title="Remove line"
                    aria-label={`Remove line ${number}`}
                    onClick={() => onChange(lines.filter((_, otherIndex) => otherIndex !== index))}
                  />
                </td>
              </tr>
            );
          })}
        </tbody>
      </table>
      <Button size="sm" variant="tinted" onClick={() => onChange([...lines, NEW_LINE])}>
        <Icon icon={Plus} size={13} />
        Add Line
      </Button>
    </div>
  );
}
