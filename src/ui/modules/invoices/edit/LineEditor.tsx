import { Trash2 } from "lucide-react";
import { memo, type ReactNode } from "react";
import type { Service } from "@/contract/services";
import { financialYearOf } from "@/rules/calendar/financialYear";
import { LINE_FREQUENCIES, periodOptionsFor, yearOptionsFor } from "@/rules/invoices/linePeriods";
import { lineAmounts } from "@/rules/invoices/money";
import { cn } from "@/ui/kit/cn";
import { FieldContext } from "@/ui/kit/fields/field";
import { Input } from "@/ui/kit/fields/Input";
import { NumberInput } from "@/ui/kit/fields/NumberInput";
import { Select } from "@/ui/kit/fields/Select";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { Textarea } from "@/ui/kit/fields/Textarea";
import { IconButton } from "@/ui/kit/IconButton";
import { formatAmount } from "@/ui/kit/numbers";
import {
  billedAs,
  type EditorLine,
  frequencyOf,
  serviceOptionsFor,
  withFrequency,
  withYear,
} from "./invoiceForm";

const REIMBURSEMENT_TYPES = ["Travel", "Courier", "Stamp Duty", "Government Fees", "Other"];
const NO_TYPE = "Select Reimbursement Type";
const LONGEST_DESCRIPTION = 300;

/** One grid for the heads and all lines, so that their numbers stand in columns, as wide as the longest one. */
export const LINES_GRID =
  "grid grid-cols-[minmax(160px,1fr)_96px_76px_minmax(108px,auto)_72px_minmax(104px,auto)_minmax(104px,auto)_30px] gap-x-3 max-[1439px]:grid-cols-[minmax(120px,1fr)_76px_60px_minmax(92px,auto)_60px_minmax(84px,auto)_minmax(84px,auto)_30px] max-[1439px]:gap-x-2";
export const LINE = "col-span-full grid grid-cols-subgrid pr-2.5 pl-4";

/** Without the arrows, which take room from the digits. */
const FIGURE = "text-right [&::-webkit-inner-spin-button]:appearance-none";

interface LineEditorProps {
  line: EditorLine;
  /** From 1. */
  number: number;
  services: readonly Service[];
  today: string;
  /** The names of the fields that the server has refused, joined: a text, so that it can be compared. */
  refused: string;
  onChange: (key: string, changes: Partial<EditorLine>) => void;
  onRemove: (key: string) => void;
}

/** Remembered: a document has up to 200 lines, and a key typed into one draws no other. */
export const LineEditor = memo(
  ({ line, number, services, today, refused, onChange, onRemove }: LineEditorProps) => {
    const { key, isReimbursement, description, fyYear = financialYearOf(today), servicePeriodKey } = line;
    const set = (changes: Partial<EditorLine>) => onChange(key, changes);
    const { amount, total } = lineAmounts(line);
    const frequency = frequencyOf(line);
    const type = REIMBURSEMENT_TYPES.includes(description) ? description : "";
    const periods = periodOptionsFor(fyYear, frequency);
    const field = (name: keyof EditorLine, control: ReactNode) => (
      <FieldContext value={{ "aria-invalid": refused.split(" ").includes(name) || undefined }}>
        {control}
      </FieldContext>
    );

    return (
      // Its own box can't take the columns of the grid around it.
      <fieldset aria-label={`Line ${number}`} className="contents">
        <div className={cn(LINE, "items-center gap-y-1 border-faintest border-t py-3")}>
          {isReimbursement ? (
            <Select
              aria-label="Reimbursement type"
              placeholder={NO_TYPE}
              options={[
                ...(type ? [{ value: "", label: NO_TYPE }] : []),
                ...optionsFromNames(REIMBURSEMENT_TYPES),
              ]}
              value={type}
              onValueChange={(chosen) => set({ description: chosen })}
            />
          ) : (
            <Select
              aria-label="Service"
              isSearchable
              placeholder="Service name (optional)"
              options={serviceOptionsFor(line, services)}
              value={line.serviceId}
              onValueChange={(id) => {
                const service = services.find((one) => one.id === id);
                if (service || !id) set(billedAs(service));
              }}
            />
          )}
          {isReimbursement ? (
            <span className="text-faint">N/A</span>
          ) : (
            field(
              "hsnSac",
              <Input
                aria-label="HSN/SAC"
                mono
                maxLength={20}
                value={line.hsnSac ?? ""}
                onChange={(event) => set({ hsnSac: event.target.value })}
              />,
            )
          )}
          {field(
            "quantity",
            <NumberInput
              aria-label="Quantity"
              mono
              min={0}
              step="any"
              className={FIGURE}
              value={line.quantity}
              onValueChange={(quantity) => set({ quantity })}
            />,
          )}
          {field(
            "price",
            <NumberInput
              aria-label="Price"
              mono
              min={0}
              step="any"
              className={cn(FIGURE, "field-sizing-content")}
              value={line.price}
              onValueChange={(price) => set({ price })}
            />,
          )}
          {isReimbursement ? (
            <span className="whitespace-nowrap text-right text-faint">Non GST</span>
          ) : (
            field(
              "taxRatePercent",
              <NumberInput
                aria-label="TAX Rate"
                mono
                min={0}
                max={100}
                step="any"
                className={FIGURE}
                emptyValue={null}
                value={line.taxRatePercent}
                onValueChange={(rate) => set({ taxRatePercent: rate ?? undefined })}
              />,
            )
          )}
          <output aria-label="Amount" className="whitespace-nowrap text-right font-mono">
            {formatAmount(amount)}
          </output>
          <output
            aria-label="Total"
            className="whitespace-nowrap text-right font-mono font-semibold text-primary"
          >
            {formatAmount(total)}
          </output>
          <IconButton icon={Trash2} color="danger" title="Remove line" onClick={() => onRemove(key)} />

          <div className="relative col-start-1">
            {field(
              "description",
              <Textarea
                aria-label="Description"
                rows={2}
                maxLength={LONGEST_DESCRIPTION}
                className="pr-16"
                value={description}
                onChange={(event) => set({ description: event.target.value })}
              />,
            )}
            <small className="pointer-events-none absolute right-5 bottom-1.5 font-mono text-faint text-tiny">
              {description.length}/{LONGEST_DESCRIPTION}
            </small>
          </div>
          <div className="col-span-2 self-start">
            <Select
              aria-label="Financial year"
              options={yearOptionsFor(fyYear, today)}
              value={String(fyYear)}
              onValueChange={(year) => set(withYear(line, Number(year)))}
            />
          </div>
          <div className="col-span-2 self-start">
            <Select
              aria-label="Frequency"
              options={optionsFromNames(LINE_FREQUENCIES, frequency)}
              value={frequency}
              onValueChange={(chosen) => set(withFrequency(fyYear, chosen))}
            />
          </div>
          <div className="col-span-2 self-start">
            <Select
              aria-label="Compliance Period"
              options={periods}
              value={servicePeriodKey ?? periods[0].value}
              onValueChange={(period) => set({ servicePeriodKey: period })}
            />
          </div>
        </div>
      </fieldset>
    );
  },
);
