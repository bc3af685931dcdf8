import { useState } from "react";
import { Example } from "@/ui/gallery/Example";
import { Button } from "@/ui/kit/Button";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { Dialog } from "@/ui/kit/overlays/Dialog";
import { type Toast, useToastStore } from "@/ui/kit/overlays/toastStore";

const toasts: Omit<Toast, "id">[] = [
  {
    title: "Contact added",
    body: "Turn on Client Portal Access from the contact list to let them sign in.",
    tone: "success",
  },
  { title: "Saved", body: "Saved with 2 issues flagged.", tone: "warning" },
  { title: "Could not save client", body: "The GSTIN belongs to another client.", tone: "danger" },
  { title: "Autofilled from Bhandari & Mehta Associates", tone: "info" },
];

export function Toasts() {
  const push = useToastStore((store) => store.push);
  const [isAdding, setIsAdding] = useState(false);
  const close = () => setIsAdding(false);
  return (
    <Example title="Toasts">
      {toasts.map((toast) => (
        <Button key={toast.tone} onClick={() => push(toast)}>
          {toast.tone}
        </Button>
      ))}
      <Button onClick={() => setIsAdding(true)}>From a dialog</Button>
      {isAdding && (
        <Dialog
          onClose={close}
          title="Add Contact"
          hasUnsavedInput={false}
          footer={<Button onClick={close}>Cancel</Button>}
        >
          <FormField label="First Name">
            <Input />
          </FormField>
          <Button className="mt-4" onClick={() => push(toasts[0])}>
            Push one
          </Button>
        </Dialog>
      )}
    </Example>
  );
}
