import { Gauge } from "lucide-react";
import { useState } from "react";
import type { Lead, LeadScore } from "@/contract/leads";
import { leadScoreOf } from "@/rules/leads/pipeline";
import { useLeadSettings, useUpdateLeadScore } from "@/ui/data/leads";
import { Button } from "@/ui/kit/Button";
import { ProgressRing } from "@/ui/kit/charts/ProgressRing";
import { cn } from "@/ui/kit/cn";
import { HUES, hueFor } from "@/ui/kit/hues";
import { useClockValue } from "@/ui/kit/useClockValue";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { NumberField } from "@/ui/records/RecordFields";
import { useDraftForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";
import { SidebarCard } from "./SidebarCard";

const DAY_MS = 24 * 60 * 60 * 1000;

const scoreFields = fieldsFor<"leads.updateScore">()({
  sourceQuality: 0,
  responseTime: 0,
  businessSize: 0,
  engagement: 0,
});
/** In the same order as the labels that the firm can define for the scores. */
const SCORES: { name: keyof LeadScore; label: string }[] = [
  { name: "sourceQuality", label: "Source Quality" },
  { name: "responseTime", label: "Response Time" },
  { name: "businessSize", label: "Business Size" },
  { name: "engagement", label: "Engagement" },
];

/** The staff's rating of a lead: four scores from 0 to 100, and their average. */
export function LeadScoreCard({ lead }: { lead: Lead }) {
  const form = useDraftForm(scoreFields, `lead ${lead.id} score`, lead.leadScore);
  const [isEditing, setIsEditing] = useState(form.isChanged);
  const { scoreLabels } = useLeadSettings();
  const daysSinceCreation = useClockValue((now) =>
    Math.max(0, Math.floor((now - Date.parse(lead.createdAt)) / DAY_MS)),
  );

  return (
    <SidebarCard
      title="Lead Score"
      icon={Gauge}
      hue="amber"
      action={
        !isEditing && (
          <button
            type="button"
            className="font-semibold text-brand text-small hover:underline"
            onClick={() => setIsEditing(true)}
          >
            Edit score ›
          </button>
        )
      }
    >
      <div className="mb-4 flex flex-1 items-center gap-5">
        <ProgressRing percent={leadScoreOf(lead.leadScore)} size={84} strokeWidth={7}>
          <span className="text-figure">{leadScoreOf(lead.leadScore)}</span>
        </ProgressRing>
        {isEditing ? (
          <ScoreForm
            leadId={lead.id}
            form={form}
            onClose={() => {
              form.discard();
              setIsEditing(false);
            }}
          />
        ) : (
          <ul className="grid min-w-0 flex-1 gap-1">
            {SCORES.map(({ name, label }, index) => (
              <ScoreBar key={name} label={scoreLabels[index] ?? label} value={lead.leadScore[name]} />
            ))}
          </ul>
        )}
      </div>
      <dl className="grid grid-cols-3">
        <Figure value={daysSinceCreation} label="days in stage" />
        <Figure value={0} label="follow-ups" />
        <Figure value={0} label="overdue" />
      </dl>
    </SidebarCard>
  );
}

const ScoreBar = ({ label, value }: { label: string; value: number }) => (
  <li className="grid grid-cols-[88px_1fr_20px] items-center gap-2 text-small">
    <span className="truncate">{label}</span>
    <span className="h-1.5 overflow-hidden rounded-full bg-search">
      <span className={cn("block h-full", HUES[hueFor(label)].solid)} style={{ width: `${value}%` }} />
    </span>
    <b className="text-right font-medium font-mono text-primary">{value}</b>
  </li>
);

const Figure = ({ value, label }: { value: number; label: string }) => (
  <div className="flex flex-col-reverse not-first:border-faint not-first:border-l not-first:pl-4">
    <dt className="text-small text-subtle">{label}</dt>
    <dd className="font-mono font-semibold text-[20px] text-primary leading-6 tracking-[-0.04em]">{value}</dd>
  </div>
);

interface ScoreFormProps {
  leadId: string;
  form: ReturnType<typeof useDraftForm<typeof scoreFields>>;
  onClose: () => void;
}

function ScoreForm({ leadId, form, onClose }: ScoreFormProps) {
  const updateScore = useUpdateLeadScore();
  const { save, isSaving } = useSaving(
    () => form.update((changes) => updateScore.mutateAsync({ id: leadId, ...changes })),
    { errorTitle: "Could not update lead score", form, close: onClose },
  );
  return (
    <form
      noValidate
      className="min-w-0 flex-1"
      onSubmit={(event) => {
        event.preventDefault();
        save();
      }}
    >
      <FieldGrid>
        {SCORES.map(({ name, label }) => (
          <NumberField key={name} form={form} name={name} label={label} min={0} max={100} mono />
        ))}
      </FieldGrid>
      <div className="mt-3 flex justify-end gap-2">
        <Button size="sm" disabled={isSaving} onClick={onClose}>
          Cancel
        </Button>
        <Button size="sm" variant="primary" type="submit" disabled={isSaving}>
          Save
        </Button>
      </div>
    </form>
  );
}
