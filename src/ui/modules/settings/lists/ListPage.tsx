import type { LucideIcon } from "lucide-react";
import { useState } from "react";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Input } from "@/ui/kit/fields/Input";
import { HUES, type HueName, hueFor } from "@/ui/kit/hues";
import { counted } from "@/ui/kit/words";
import { RemoveButton } from "@/ui/modules/settings/RemoveButton";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { SettingsRow } from "@/ui/modules/settings/SettingsRow";
import { useDraft } from "@/ui/navigation/useDraft";

interface ListPageProps {
  title: string;
  icon: LucideIcon;
  hue: HueName;
  /** "+ Add Department" */
  addLabel: string;
  /** No name stands there twice. */
  names: readonly string[];
  onAdd: (name: string) => void;
  onRemove: (name: string) => void;
}

/** A list of names that the firm keeps, to add to and to take from. */
export function ListPage({ title, icon, hue, addLabel, names, onAdd, onRemove }: ListPageProps) {
  return (
    <SettingsCard
      title={title}
      subtitle={counted(names.length, "item")}
      icon={icon}
      hue={hue}
      actions={<AddName label={addLabel} onAdd={onAdd} />}
    >
      {names.length === 0 && <EmptyState icon={icon} title={`No ${title.toLowerCase()} yet`} />}
      <ul>
        {names.map((name) => (
          <SettingsRow
            key={name}
            leading={<span className={cn("size-2 shrink-0 rounded-full", HUES[hueFor(name)].solid)} />}
            title={name}
            trailing={<RemoveButton title={`Remove ${name}`} onClick={() => onRemove(name)} />}
          />
        ))}
      </ul>
    </SettingsCard>
  );
}

/** A button that becomes a text box when it is pressed. */
function AddName({ label, onAdd }: { label: string; onAdd: (name: string) => void }) {
  const [name = "", setName] = useDraft<string>(label);
  const [isAdding, setIsAdding] = useState(name !== "");
  const close = () => {
    setName(undefined);
    setIsAdding(false);
  };
  if (!isAdding) {
    return (
      <Button variant="primary" onClick={() => setIsAdding(true)}>
        {label}
      </Button>
    );
  }
  return (
    <form
      className="flex items-center gap-2"
      onSubmit={(event) => {
        event.preventDefault();
        if (!name.trim()) return;
        onAdd(name.trim());
        close();
      }}
    >
      <Input
        autoFocus
        aria-label="Name"
        placeholder="Name"
        value={name}
        onChange={(event) => setName(event.target.value)}
        onKeyDown={(event) => event.key === "Escape" && close()}
      />
      <Button variant="primary" type="submit">
        Add
      </Button>
    </form>
  );
}
