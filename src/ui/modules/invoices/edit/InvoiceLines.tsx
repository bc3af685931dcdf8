import { Plus } from "lucide-react";
import { useCallback, useLayoutEffect, useRef } from "react";
import { useServices } from "@/ui/data/services";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { Icon } from "@/ui/kit/Icon";
import { useFocusFallback } from "@/ui/kit/overlays/useFocusFallback";
import { type EditorLine, emptyLine } from "./invoiceForm";
import { LINE_CLASSES, LINES_GRID_CLASSES, LineEditor } from "./LineEditor";

const HEADERS = ["Services", "HSN/SAC", "Quantity", "Price", "TAX Rate", "Amount", "Total"];
const NO_SERVICES: readonly [] = [];
const FIELD_NAMES = ["description", "hsnSac", "quantity", "price", "taxRatePercent"] as const;

interface InvoiceLinesProps {
  lines: readonly EditorLine[];
  today: string;
  /** `updateLines` gets the form's current lines, which may be newer than `lines`. */
  onChange: (updateLines: (lines: readonly EditorLine[]) => EditorLine[]) => void;
  /** Returns the server's error for all lines ("lineItems") or for a field of one line ("lineItems.3.price"). */
  fieldError: (name: string) => string | undefined;
}

/** The services and reimbursements of an invoice. */
export function InvoiceLines({ lines, today, onChange, fieldError }: InvoiceLinesProps) {
  const services = useServices().data ?? NO_SERVICES;
  const latestOnChange = useRef(onChange);
  useLayoutEffect(() => {
    latestOnChange.current = onChange;
  });
  const changeLine = useCallback(
    (key: string, changes: Partial<EditorLine>) =>
      latestOnChange.current((currentLines) =>
        currentLines.map((line) => (line.key === key ? { ...line, ...changes } : line)),
      ),
    [],
  );
  const removeLine = useCallback(
    (key: string) =>
      latestOnChange.current((currentLines) => currentLines.filter((line) => line.key !== key)),
    [],
  );
  const addLine = (isReimbursement: boolean) =>
    onChange((currentLines) => [...currentLines, emptyLine({ isReimbursement })]);
  const linesError = fieldError("lineItems");
  const addButton = useRef<HTMLButtonElement>(null);
  const focusFallback = useFocusFallback(() => addButton.current);

  return (
    <section className="shrink-0 rounded-card border border-faint bg-card shadow-card" {...focusFallback}>
      <h2 className="px-4 py-3 font-bold text-heading text-primary">Services & Reimbursements</h2>
      <div className={LINES_GRID_CLASSES}>
        <div
          aria-hidden
          className={cn(
            LINE_CLASSES,
            "sticky -top-4 z-1 border-faint border-y bg-tint py-2 font-semibold text-[11.5px] text-subtle leading-4 max-[1279px]:-top-3",
          )}
        >
          {HEADERS.map((header, index) => (
            <span key={header} className={cn(index > 1 && "text-right")}>
              {header}
            </span>
          ))}
          <span className="col-start-1 font-normal">Description</span>
          <span className="col-span-5 font-normal">Compliance Period</span>
        </div>
        {lines.map((line, index) => (
          <LineEditor
            key={line.key}
            line={line}
            lineNumber={index + 1}
            services={services}
            today={today}
            invalidFields={FIELD_NAMES.filter((name) => fieldError(`lineItems.${index}.${name}`)).join(" ")}
            onChange={changeLine}
            onRemove={removeLine}
          />
        ))}
      </div>
      {linesError && (
        <p role="alert" className="px-4 pb-3 text-danger text-small">
          {linesError}
        </p>
      )}
      <div className="flex gap-2 border-faint border-t px-4 py-2.5">
        <Button ref={addButton} onClick={() => addLine(false)}>
          <Icon icon={Plus} size={14} />
          Add Service
        </Button>
        <Button onClick={() => addLine(true)}>
          <Icon icon={Plus} size={14} />
          Add Reimbursement
        </Button>
      </div>
    </section>
  );
}
