import { FileCheck2, type LucideIcon, ReceiptIndianRupee, Wallet } from "lucide-react";
import type { Task } from "@/contract/tasks";
import { findBillingInvoice } from "@/rules/tasks/taskInvoices";
import { useInvoices } from "@/ui/data/invoices";
import { useUpdateTaskBilling } from "@/ui/data/tasks";
import { PillRadioGroup } from "@/ui/kit/fields/PillRadioGroup";
import type { HueName } from "@/ui/kit/hues";
import { IconTile } from "@/ui/kit/IconTile";
import { openInvoice } from "@/ui/modules/invoices/openInvoice";
import { useSaving } from "@/ui/records/useSaving";
import { FeedbackCard } from "./FeedbackCard";

/** Whether the task is billed, paid and filed, with the feedback for its people. */
export function SummarySection({ task }: { task: Task }) {
  const updateBilling = useUpdateTaskBilling(task.id).mutateAsync;
  const invoice = findBillingInvoice(task, useInvoices({ clientId: task.clientId }).data);
  return (
    <div className="@container grid gap-4 short:gap-3">
      <div className="grid @min-[640px]:grid-cols-3 gap-4 short:gap-3">
        <StatusCard
          icon={ReceiptIndianRupee}
          hue="blue"
          title="Billing Status"
          options={["Billed", "Not Billed"]}
          value={task.billingStatus}
          onChange={(billingStatus) => updateBilling({ billingStatus })}
          numberLabel="Billing No"
          numberValue={task.billingNo}
          linkLabel="View Invoice"
          onLinkClick={invoice && (() => openInvoice(invoice))}
        />
        <StatusCard
          icon={Wallet}
          hue="green"
          title="Payment Status"
          options={["Paid", "Not Paid"]}
          value={task.paymentStatus}
          onChange={(paymentStatus) => updateBilling({ paymentStatus })}
          numberLabel="Payment No"
          numberValue={task.paymentNo}
        />
        <StatusCard
          icon={FileCheck2}
          hue="purple"
          title="Filing Status"
          options={["Filed", "Not Filed"]}
          value={task.filingStatus}
          onChange={(filingStatus) => updateBilling({ filingStatus })}
          numberLabel="Filing No"
          numberValue={task.filingNo}
        />
      </div>
      <FeedbackCard task={task} />
    </div>
  );
}

interface StatusCardProps<Option extends string> {
  icon: LucideIcon;
  hue: HueName;
  title: string;
  /** The first option means that the step is done, such as "Paid". When selected, it is green. */
  options: readonly [Option, Option];
  /** If it is neither of the options, none is selected. */
  value: string;
  onChange: (option: Option) => Promise<unknown>;
  numberLabel: string;
  numberValue?: string;
  linkLabel?: string;
  /** Without it, the link isn't shown. */
  onLinkClick?: () => void;
}

/** Shows and changes one status of the task. Each card saves separately, so that users can change all three quickly. */
function StatusCard<Option extends string>({
  icon,
  hue,
  title,
  options,
  value,
  onChange,
  numberLabel,
  numberValue,
  linkLabel,
  onLinkClick,
}: StatusCardProps<Option>) {
  const { save, isSaving } = useSaving(onChange, { errorTitle: "Could not update" });
  return (
    // In a narrow section, the cards are below each other, and their options are beside the title.
    <section className="flex min-w-0 flex-wrap content-start items-center gap-3 @max-[640px]:gap-y-1 rounded-card border border-faint bg-card p-4 @max-[640px]:py-2.5 shadow-card">
      <header className="flex w-40 @min-[640px]:w-full grow items-center gap-2.5">
        <IconTile icon={icon} hue={hue} size={30} shape="circle" />
        <h2 className="truncate font-semibold text-primary">{title}</h2>
      </header>
      <div className="@min-[640px]:w-full [&_label:first-child]:has-checked:text-success">
        <PillRadioGroup
          aria-label={title}
          options={options}
          value={options.find((option) => option === value)}
          disabled={isSaving}
          onValueChange={save}
        />
      </div>
      <dl className="@max-[640px]:flex min-w-0 flex-auto @max-[640px]:basis-3/5 items-baseline gap-2">
        <dt className="text-subtle text-tiny">{numberLabel}</dt>
        <dd
          title={numberValue}
          className={numberValue ? "truncate font-mono text-control text-primary" : "text-fainter"}
        >
          {numberValue || "—"}
        </dd>
      </dl>
      {onLinkClick && (
        <button
          type="button"
          className="self-end font-semibold text-brand text-small hover:underline"
          onClick={onLinkClick}
        >
          {linkLabel}
        </button>
      )}
    </section>
  );
}
