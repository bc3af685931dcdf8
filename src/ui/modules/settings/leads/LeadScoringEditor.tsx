import { Gauge } from "lucide-react";
import { useState } from "react";
import { useSettingQuery } from "@/ui/data/settings";
import { cn } from "@/ui/kit/cn";
import { HUE_CYCLE, HUES } from "@/ui/kit/hues";
import { DropdownMenuItem } from "@/ui/kit/overlays/DropdownMenu";
import { MoreMenu } from "@/ui/kit/overlays/MoreMenu";
import { changeSettingOrShowError } from "@/ui/modules/settings/changeSettingOrShowError";
import { RenameInput } from "@/ui/modules/settings/RenameInput";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { SettingsRow } from "@/ui/modules/settings/SettingsRow";
import { QueryState } from "@/ui/records/QueryState";

/** Renames the four scores that each lead has. */
export function LeadScoringEditor() {
  const query = useSettingQuery("lead_score_labels");
  const [renamedIndex, setRenamedIndex] = useState<number>();
  const rename = (index: number, label?: string) => {
    setRenamedIndex(undefined);
    if (label) changeSettingOrShowError("lead_score_labels", (labels) => labels.with(index, label));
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
              // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the score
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
                index === renamedIndex ? (
                  <RenameInput
                    label="Score label"
                    name={label}
                    onEnd={(newLabel) => rename(index, newLabel)}
                  />
                ) : (
                  label
                )
              }
              trailing={
                <MoreMenu label={`Actions for ${label}`} isInRow>
                  <DropdownMenuItem onSelect={() => setRenamedIndex(index)}>Rename</DropdownMenuItem>
                </MoreMenu>
              }
            />
          ))}
        </ul>
      </SettingsCard>
    </QueryState>
  );
}
