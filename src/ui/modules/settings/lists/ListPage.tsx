import type { LucideIcon } from "lucide-react";
import { Badge } from "@/ui/kit/Badge";
import { cn } from "@/ui/kit/cn";
import { EmptyState } from "@/ui/kit/EmptyState";
import { HUES, type HueName, hueFor } from "@/ui/kit/hues";
import { pluralize } from "@/ui/kit/text";
import { RemoveButton } from "@/ui/modules/settings/RemoveButton";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { SettingsRow } from "@/ui/modules/settings/SettingsRow";
import { AddName } from "./AddName";

export interface ListRow {
  label: string;
  /** "#5a6373". Without one the label has a colour of its own. */
  dot?: string;
  /** Below the label. */
  sub?: string;
  /** What it is, for a row that nobody removes. */
  extra?: string;
}

interface ListPageProps {
  title: string;
  icon: LucideIcon;
  hue?: HueName;
  /** "+ Add Department" */
  addLabel: string;
  /** No label stands there twice. */
  rows: readonly ListRow[];
  onAdd: (name: string) => Promise<boolean>;
  onRemove: (name: string) => void;
}

/** A list that the firm keeps, to add to and to take from. */
export function ListPage({ title, icon, hue, addLabel, rows, onAdd, onRemove }: ListPageProps) {
  return (
    <SettingsCard
      title={title}
      subtitle={pluralize(rows.length, "item")}
      icon={icon}
      hue={hue}
      actions={<AddName place={title} label={addLabel} onAdd={onAdd} />}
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
