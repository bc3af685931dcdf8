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
  type EditorLine,
  lineChangesForFrequency,
  lineChangesForYear,
  lineFrequencyOf,
  lineValuesFor,
  serviceOptionsFor,
} from "./invoiceForm";

const REIMBURSEMENT_TYPES = ["Travel", "Courier", "Stamp Duty", "Government Fees", "Other"];
const NO_TYPE_LABEL = "Select Reimbursement Type";
const MAX_DESCRIPTION_LENGTH = 300;

/** The header and all lines share this grid, so that each column is as wide as its longest number. */
export const LINES_GRID_CLASSES =
  "grid grid-cols-[minmax(160px,1fr)_96px_76px_minmax(108px,auto)_72px_minmax(104px,auto)_minmax(104px,auto)_30px] gap-x-3 max-[1439px]:grid-cols-[minmax(120px,1fr)_76px_60px_minmax(92px,auto)_60px_minmax(84px,auto)_minmax(84px,auto)_30px] max-[1439px]:gap-x-2";
export const LINE_CLASSES = "col-span-full grid grid-cols-subgrid pr-2.5 pl-4";

/** Hides the arrow buttons of number fields, which leave less space for the digits. */
const NUMBER_CLASSES = "text-right [&::-webkit-inner-spin-button]:appearance-none";

interface LineEditorProps {
  line: EditorLine;
  /** Starts at 1. */
  lineNumber: number;
  services: readonly Service[];
  today: string;
  /** The names of fields with a server error, separated by spaces. `memo` can compare a string, but not an array. */
  invalidFields: string;
  onChange: (key: string, changes: Partial<EditorLine>) => void;
  onRemove: (key: string) => void;
}

/** Memoized, because a document can have 200 lines. Typing in one line then doesn't render the others. */
export const LineEditor = memo(
  ({ line, lineNumber, services, today, invalidFields, onChange, onRemove }: LineEditorProps) => {
    const { key, isReimbursement, description, fyYear = financialYearOf(today), servicePeriodKey } = line;
    const changeLine = (changes: Partial<EditorLine>) => onChange(key, changes);
    const { amount, total } = lineAmounts(line);
    const frequency = lineFrequencyOf(line);
    const reimbursementType = REIMBURSEMENT_TYPES.includes(description) ? description : "";
    const periods = periodOptionsFor(fyYear, frequency);
    const renderField = (name: keyof EditorLine, control: ReactNode) => (
      <FieldContext value={{ "aria-invalid": invalidFields.split(" ").includes(name) || undefined }}>
        {control}
      </FieldContext>
    );

    return (
      // A fieldset can't use the columns of the surrounding grid, but the div in it can.
      <fieldset aria-label={`Line ${lineNumber}`} className="contents">
        <div className={cn(LINE_CLASSES, "items-center gap-y-1 border-faintest border-t py-3")}>
          {isReimbursement ? (
            <Select
              aria-label="Reimbursement type"
              placeholder={NO_TYPE_LABEL}
              options={[
                ...(reimbursementType ? [{ value: "", label: NO_TYPE_LABEL }] : []),
                ...optionsFromNames(REIMBURSEMENT_TYPES),
              ]}
              value={reimbursementType}
              onValueChange={(newType) => changeLine({ description: newType })}
            />
          ) : (
            <Select
              aria-label="Service"
              isSearchable
              placeholder="Service name (optional)"
              options={serviceOptionsFor(line, services)}
              value={line.serviceId}
              onValueChange={(id) => {
                const service = services.find((each) => each.id === id);
                if (service || !id) changeLine(lineValuesFor(service));
              }}
            />
          )}
          {isReimbursement ? (
            <span className="text-faint">N/A</span>
          ) : (
            renderField(
              "hsnSac",
              <Input
                aria-label="HSN/SAC"
                mono
                maxLength={20}
                value={line.hsnSac ?? ""}
                onChange={(event) => changeLine({ hsnSac: event.target.value })}
              />,
            )
          )}
          {renderField(
            "quantity",
            <NumberInput
              aria-label="Quantity"
              mono
              min={0}
              step="any"
              className={NUMBER_CLASSES}
              value={line.quantity}
              onValueChange={(quantity) => changeLine({ quantity })}
            />,
          )}
          {renderField(
            "price",
            <NumberInput
              aria-label="Price"
              mono
              min={0}
              step="any"
              className={cn(NUMBER_CLASSES, "field-sizing-content")}
              value={line.price}
              onValueChange={(price) => changeLine({ price })}
            />,
          )}
          {isReimbursement ? (
            <span className="whitespace-nowrap text-right text-faint">Non GST</span>
          ) : (
            renderField(
              "taxRatePercent",
              <NumberInput
                aria-label="TAX Rate"
                mono
                min={0}
                max={100}
                step="any"
                className={NUMBER_CLASSES}
                emptyValue={null}
                value={line.taxRatePercent}
                onValueChange={(rate) => changeLine({ taxRatePercent: rate ?? undefined })}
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
            {renderField(
              "description",
              <Textarea
                aria-label="Description"
                rows={2}
                maxLength={MAX_DESCRIPTION_LENGTH}
                className="pr-16"
                value={description}
                onChange={(event) => changeLine({ description: event.target.value })}
              />,
            )}
            <small className="pointer-events-none absolute right-5 bottom-1.5 font-mono text-faint text-tiny">
              {description.length}/{MAX_DESCRIPTION_LENGTH}
            </small>
          </div>
          <div className="col-span-2 self-start">
            <Select
              aria-label="Financial year"
              options={yearOptionsFor(fyYear, today)}
              value={String(fyYear)}
              onValueChange={(year) => changeLine(lineChangesForYear(line, Number(year)))}
            />
          </div>
          <div className="col-span-2 self-start">
            <Select
              aria-label="Frequency"
              options={optionsFromNames(LINE_FREQUENCIES, frequency)}
              value={frequency}
              onValueChange={(newFrequency) => changeLine(lineChangesForFrequency(fyYear, newFrequency))}
            />
          </div>
          <div className="col-span-2 self-start">
            <Select
              aria-label="Compliance Period"
              options={periods}
              value={servicePeriodKey ?? periods[0].value}
              onValueChange={(period) => changeLine({ servicePeriodKey: period })}
            />
          </div>
        </div>
      </fieldset>
    );
  },
);
