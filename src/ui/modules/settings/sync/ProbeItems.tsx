import { FlaskConical, Trash2 } from "lucide-react";
import { useState } from "react";
import type { ProbeItem } from "@/bridge/channels";
import { changeSyncStore, useProbeItems } from "@/ui/data/sync";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { Input } from "@/ui/kit/fields/Input";
import { IconButton } from "@/ui/kit/IconButton";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { EditDialog } from "@/ui/records/EditDialog";
import { fieldsFromDefaults } from "@/ui/records/fieldsFor";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { TextField } from "@/ui/records/RecordFields";
import { removeSentText } from "@/ui/records/removeSentText";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

/** Test records, which show how changes are stored on this computer and then sent to the server. */
export function ProbeItems() {
  const query = useProbeItems();
  const items = query.data ?? [];
  const [renamedId, setRenamedId] = useState<string>();
  const removal = useSaving((id: string) => changeSyncStore("probe.delete", { id }), {
    errorTitle: "Could not delete item",
  });
  return (
    <SettingsCard title="Probe Items" icon={FlaskConical} hue="purple" actions={<AddItemForm />}>
      <QueryState query={query} noun="items">
        {items.length === 0 && (
          <p className="px-3.5 py-6 text-center text-faint">No items yet — add one above.</p>
        )}
        <ul>
          {items.map(({ id, label, serverVersion }) => (
            <li
              key={id}
              className="flex min-h-14 items-center gap-2 border-faintest py-2 pr-3 pl-3.5 not-last:border-b hover:bg-tint"
            >
              <div className="min-w-0 flex-1">
                <p className="truncate font-semibold text-primary">{label}</p>
                {serverVersion === null ? (
                  <Badge variant="warning">not yet synced</Badge>
                ) : (
                  <span className="text-small text-subtle">server v{serverVersion}</span>
                )}
              </div>
              <Button variant="link" aria-label={`Rename ${label}`} onClick={() => setRenamedId(id)}>
                Rename
              </Button>
              <IconButton
                icon={Trash2}
                title="Delete"
                aria-label={`Delete ${label}`}
                disabled={removal.isSaving}
                onClick={() => removal.save(id)}
              />
            </li>
          ))}
        </ul>
      </QueryState>
      <OpenRecord key={renamedId} record={items.find(({ id }) => id === renamedId)} noun="item">
        {(item) => <RenameDialog item={item} onClose={() => setRenamedId(undefined)} />}
      </OpenRecord>
    </SettingsCard>
  );
}

function AddItemForm() {
  const [label, setLabel] = useState("");
  const { save, isSaving } = useSaving((name: string) => changeSyncStore("probe.create", { label: name }), {
    errorTitle: "Could not add item",
    close: () => setLabel((currentLabel) => removeSentText(label, currentLabel)),
  });
  return (
    <form
      className="flex items-center gap-2"
      onSubmit={(event) => {
        event.preventDefault();
        if (label.trim()) save(label.trim());
      }}
    >
      <Input
        aria-label="New item label"
        placeholder="New item label"
        value={label}
        onChange={(event) => setLabel(event.target.value)}
      />
      <Button type="submit" disabled={isSaving}>
        + Add
      </Button>
    </form>
  );
}

const itemFields = fieldsFromDefaults({ label: "" });

function RenameDialog({ item, onClose }: { item: ProbeItem; onClose: () => void }) {
  const form = useRecordForm(itemFields, item);
  const { label } = form.values;
  const { save, isSaving } = useSaving(() => changeSyncStore("probe.update", { id: item.id, label }), {
    errorTitle: "Could not rename item",
    form,
    close: onClose,
  });
  return (
    <EditDialog
      title="Rename item"
      width={420}
      form={form}
      isSaving={isSaving}
      canSave={label !== "" && label !== item.label}
      onSave={save}
      onClose={onClose}
    >
      <TextField form={form} name="label" label="New label" />
    </EditDialog>
  );
}
