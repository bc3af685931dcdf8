import { CONVERTED_STAGE } from "@/contract/constants/leads";
import type { Lead } from "@/contract/leads";
import { isConverted, isLost } from "@/rules/leads/pipeline";
import { useLeadSettings, useUpdateLead } from "@/ui/data/leads";
import { cn } from "@/ui/kit/cn";
import { useSaving } from "@/ui/records/useSaving";

interface PipelineStagesProps {
  lead: Lead;
  /** Undefined if the user can't convert the lead to a client. */
  onConvert?: () => void;
}

/** The stages of the pipeline. A click on a stage moves the lead there. A lost or converted lead only has a message. */
export function PipelineStages({ lead, onConvert }: PipelineStagesProps) {
  const { pipelineStages } = useLeadSettings();
  const { save: move, isSaving } = useSaving(useUpdateLead().mutateAsync, {
    errorTitle: "Could not update stage",
  });

  if (isLost(lead)) {
    return (
      <p className="mt-3 rounded-control border border-danger-tint bg-danger-tint px-3 py-1.5 font-medium text-danger short:mt-2">
        This lead was marked Lost{lead.lostReason ? ` — ${lead.lostReason}` : "."}
      </p>
    );
  }
  // A lead in the stage "Converted" may have no client, for example if the client was deleted. Its stage can then still
  // be changed.
  if (isConverted(lead) && lead.convertedClientId) {
    return (
      <p className="mt-3 rounded-control border border-success-tint bg-success-tint px-3 py-1.5 font-medium text-success short:mt-2">
        Converted to Client
      </p>
    );
  }

  const currentIndex = pipelineStages.findIndex(({ label }) => label === lead.stage);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be a grid with its own border
    <div role="group" aria-label="Stage" className="mt-3 grid auto-cols-fr grid-flow-col gap-1 short:mt-2">
      {pipelineStages.map(({ label: stage }, index) => {
        const needsClient = stage === CONVERTED_STAGE && !lead.convertedClientId;
        return (
          <button
            key={stage}
            type="button"
            aria-current={index === currentIndex ? "step" : undefined}
            disabled={isSaving || (needsClient && !onConvert)}
            title={
              needsClient && !onConvert ? "Only users who can add clients can convert a lead" : undefined
            }
            onClick={() => (needsClient ? onConvert?.() : move({ id: lead.id, stage }))}
            className={cn(
              "h-7 truncate border-t-4 text-left text-small text-subtle enabled:hover:text-primary disabled:cursor-not-allowed aria-[current]:font-semibold aria-[current]:text-primary short:h-6",
              index <= currentIndex ? "border-brand" : "border-subtle",
            )}
          >
            {stage}
          </button>
        );
      })}
    </div>
  );
}
