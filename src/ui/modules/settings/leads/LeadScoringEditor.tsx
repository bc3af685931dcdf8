import { Gauge } from "lucide-react";
import { useState } from "react";
import { useSettingQuery } from "@/ui/data/settings";
import { cn } from "@/ui/kit/cn";
import { HUE_CYCLE, HUES } from "@/ui/kit/hues";
import { DropdownMenuItem } from "@/ui/kit/overlays/DropdownMenu";
import { MoreMenu } from "@/ui/kit/overlays/MoreMenu";
import { changeAtOnce } from "@/ui/modules/settings/changeAtOnce";
import { RenameBox } from "@/ui/modules/settings/RenameBox";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { SettingsRow } from "@/ui/modules/settings/SettingsRow";
import { QueryState } from "@/ui/records/QueryState";

/** What the four scores of a lead are called. */
export function LeadScoringEditor() {
  const query = useSettingQuery("lead_score_labels");
  const [renamed, setRenamed] = useState<number>();
  const rename = (index: number, label?: string) => {
    setRenamed(undefined);
    if (label) changeAtOnce("lead_score_labels", (labels) => labels.with(index, label));
  };
  return (
    <QueryState query={query} noun="lead scoring">
      <SettingsCard
        title="Lead Scoring"
        subtitle="Rename the 4 scoring dimensions. Scores are set per lead on the lead detail page."
        icon={Gauge}
        hue="amber"
      >
        <ul>
          {query.data?.map((label, index) => (
            <SettingsRow
              // biome-ignore lint/suspicious/noArrayIndexKey: its place says which score it names
              key={index}
              leading={
                <span
                  className={cn(
                    "grid size-6 shrink-0 place-items-center rounded-full font-semibold text-tiny",
                    HUES[HUE_CYCLE[index]].soft,
                  )}
                >
                  {index + 1}
                </span>
              }
              title={
                index === renamed ? (
                  <RenameBox label="Score label" name={label} onEnd={(next) => rename(index, next)} />
                ) : (
                  label
                )
              }
              trailing={
                <MoreMenu label={`Actions for ${label}`} isInRow>
                  <DropdownMenuItem onSelect={() => setRenamed(index)}>Rename</DropdownMenuItem>
                </MoreMenu>
              }
            />
          ))}
        </ul>
      </SettingsCard>
    </QueryState>
  );
}
