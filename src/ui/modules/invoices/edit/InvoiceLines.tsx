import { Plus } from "lucide-react";
import { useCallback, useLayoutEffect, useRef } from "react";
import { useServices } from "@/ui/data/services";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { Icon } from "@/ui/kit/Icon";
import { useFocusFallback } from "@/ui/kit/overlays/useFocusFallback";
import { type EditorLine, emptyLine } from "./invoiceForm";
import { LINE, LINES_GRID, LineEditor } from "./LineEditor";

const HEADS = ["Services", "HSN/SAC", "Quantity", "Price", "TAX Rate", "Amount", "Total"];
const NONE: readonly [] = [];
const FIELDS = ["description", "hsnSac", "quantity", "price", "taxRatePercent"] as const;

interface InvoiceLinesProps {
  lines: readonly EditorLine[];
  today: string;
  /** Takes a function of the lines that the form holds by then. */
  onChange: (change: (lines: readonly EditorLine[]) => EditorLine[]) => void;
  /** Why the server has refused the lines, or a field of one: "lineItems.3.price". */
  fieldError: (name: string) => string | undefined;
}

/** What is billed: services, and costs that are passed on. */
export function InvoiceLines({ lines, today, onChange, fieldError }: InvoiceLinesProps) {
  const services = useServices().data ?? NONE;
  const changeNow = useRef(onChange);
  useLayoutEffect(() => {
    changeNow.current = onChange;
  });
  const change = useCallback(
    (key: string, changes: Partial<EditorLine>) =>
      changeNow.current((now) => now.map((line) => (line.key === key ? { ...line, ...changes } : line))),
    [],
  );
  const remove = useCallback(
    (key: string) => changeNow.current((now) => now.filter((line) => line.key !== key)),
    [],
  );
  const add = (isReimbursement: boolean) => onChange((now) => [...now, emptyLine({ isReimbursement })]);
  const refusal = fieldError("lineItems");
  const addButton = useRef<HTMLButtonElement>(null);
  const focusFallback = useFocusFallback(() => addButton.current);

  return (
    <section className="shrink-0 rounded-card border border-faint bg-card shadow-card" {...focusFallback}>
      <h2 className="px-4 py-3 font-bold text-heading text-primary">Services & Reimbursements</h2>
      <div className={LINES_GRID}>
        <div
          aria-hidden
          className={cn(
            LINE,
            "sticky -top-4 z-1 border-faint border-y bg-tint py-2 font-semibold text-[11.5px] text-subtle leading-4 max-[1279px]:-top-3",
          )}
        >
          {HEADS.map((head, index) => (
            <span key={head} className={cn(index > 1 && "text-right")}>
              {head}
            </span>
          ))}
          <span className="col-start-1 font-normal">Description</span>
          <span className="col-span-5 font-normal">Compliance Period</span>
        </div>
        {lines.map((line, index) => (
          <LineEditor
            key={line.key}
            line={line}
            number={index + 1}
            services={services}
            today={today}
            refused={FIELDS.filter((name) => fieldError(`lineItems.${index}.${name}`)).join(" ")}
            onChange={change}
            onRemove={remove}
          />
        ))}
      </div>
      {refusal && (
        <p role="alert" className="px-4 pb-3 text-danger text-small">
          {refusal}
        </p>
      )}
      <div className="flex gap-2 border-faint border-t px-4 py-2.5">
        <Button ref={addButton} onClick={() => add(false)}>
          <Icon icon={Plus} size={14} />
          Add Service
        </Button>
        <Button onClick={() => add(true)}>
          <Icon icon={Plus} size={14} />
          Add Reimbursement
        </Button>
      </div>
    </section>
  );
}
