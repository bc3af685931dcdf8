import type { LucideIcon } from "lucide-react";
import { Badge } from "@/ui/kit/Badge";
import { cn } from "@/ui/kit/cn";
import { EmptyState } from "@/ui/kit/EmptyState";
import { HUES, type HueName, hueFor } from "@/ui/kit/hues";
import { pluralize } from "@/ui/kit/text";
import { RemoveButton } from "@/ui/modules/settings/RemoveButton";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { SettingsRow } from "@/ui/modules/settings/SettingsRow";
import { AddNameForm } from "./AddNameForm";

export interface ListRow {
  label: string;
  /** The colour of the dot before the label, such as "#5a6373". By default, each label has its own colour. */
  dot?: string;
  /** A second line below the label. */
  sub?: string;
  /** The text of a badge, such as "Built-in". Users can't remove a row with a badge. */
  extra?: string;
}

interface ListPageProps {
  title: string;
  icon: LucideIcon;
  hue?: HueName;
  /** The label of the add button, such as "+ Add Department". */
  addLabel: string;
  /** Each label may only occur once. */
  rows: readonly ListRow[];
  onAdd: (name: string) => Promise<boolean>;
  onRemove: (name: string) => void;
}

/** A card with a list of names, which users can add and remove. */
export function ListPage({ title, icon, hue, addLabel, rows, onAdd, onRemove }: ListPageProps) {
  return (
    <SettingsCard
      title={title}
      subtitle={pluralize(rows.length, "item")}
      icon={icon}
      hue={hue}
      actions={<AddNameForm listTitle={title} label={addLabel} onAdd={onAdd} />}
    >
      {rows.length === 0 && <EmptyState icon={icon} hue={hue} title={`No ${title.toLowerCase()} yet`} />}
      <ul>
        {rows.map(({ label, dot, sub, extra }) => (
          <SettingsRow
            key={label}
            leading={
              <span
                className={cn("size-2 shrink-0 rounded-full", !dot && HUES[hueFor(label)].solid)}
                style={{ background: dot }}
              />
            }
            title={label}
            subtitle={sub}
            trailing={
              extra ? (
                <Badge variant="blue">{extra}</Badge>
              ) : (
                <RemoveButton title={`Remove ${label}`} onClick={() => onRemove(label)} />
              )
            }
          />
        ))}
      </ul>
    </SettingsCard>
  );
}
