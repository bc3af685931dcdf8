import { Trash2, Users } from "lucide-react";
import { useState } from "react";
import { Example } from "@/ui/gallery/Example";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { Textarea } from "@/ui/kit/fields/Textarea";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { Dialog } from "@/ui/kit/overlays/Dialog";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from "@/ui/kit/overlays/DropdownMenu";

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** A dialog with a form, and a second dialog over it. */
function ContactDialog({ onClose }: { onClose: () => void }) {
  const [designation, setDesignation] = useState("");
  const [isAdding, setIsAdding] = useState(false);
  const [submitCount, setSubmitCount] = useState(0);

  return (
    <Dialog
      onClose={onClose}
      title="Add Contact"
      width={820}
      hasUnsavedInput={false}
      footer={
        <>
          <Button size="sm" onClick={onClose}>
            Cancel
          </Button>
          <Button size="sm" variant="primary" type="submit" form="contact">
            Save
          </Button>
        </>
      }
    >
      <form
        id="contact"
        className="grid grid-cols-4 gap-x-4 gap-y-3 narrow:grid-cols-2"
        onSubmit={(event) => {
          event.preventDefault();
          setSubmitCount(submitCount + 1);
        }}
      >
        <FormField label="First Name" required>
          <Input defaultValue="Meera" />
        </FormField>
        {["Middle Name", "Last Name", "DIN", "Mobile Number", "City", "State"].map((label) => (
          <FormField key={label} label={label}>
            <Input />
          </FormField>
        ))}
        <FormField label="Designation">
          <Input value={designation} onChange={(event) => setDesignation(event.target.value)} />
        </FormField>
        <FormField label="Address" className="col-span-full">
          <Textarea rows={12} />
        </FormField>
        <div className="col-span-full flex items-center gap-3">
          <Button onClick={() => setIsAdding(true)}>New designation</Button>
          <output>Submitted {submitCount} times</output>
        </div>
        {isAdding && (
          <Dialog
            onClose={() => setIsAdding(false)}
            title="Add New Designation"
            width={420}
            hasUnsavedInput={designation !== ""}
          >
            <form
              onSubmit={(event) => {
                event.preventDefault();
                setIsAdding(false);
              }}
            >
              <FormField label="Designation Name">
                <Input value={designation} onChange={(event) => setDesignation(event.target.value)} />
              </FormField>
            </form>
          </Dialog>
        )}
      </form>
    </Dialog>
  );
}

export function Dialogs() {
  const [openDialogName, setOpenDialogName] = useState("");
  const close = () => setOpenDialogName("");

  return (
    <>
      <Example title="Dialogs">
        {["A form", "Gray", "Blue", "Dark", "Very wide"].map((name) => (
          <Button key={name} onClick={() => setOpenDialogName(name)}>
            {name}
          </Button>
        ))}
        {openDialogName === "A form" && <ContactDialog onClose={close} />}
        {openDialogName === "Gray" && (
          <Dialog
            onClose={close}
            title="Link Group"
            subtitle="Companies of one family"
            headerTone="gray"
            hasUnsavedInput={false}
          >
            <p>A gray header with a line below it.</p>
          </Dialog>
        )}
        {openDialogName === "Blue" && (
          <Dialog
            onClose={close}
            title="A title that is much too long for the one line that a dialog has for it"
            subtitle="12 people have access"
            headerTone="blue"
            hasUnsavedInput={false}
            icon={Users}
            hue="purple"
            headerExtra={<Badge variant="info">Step 1 of 3</Badge>}
          >
            <p>An icon before the title and a step beside the close button.</p>
          </Dialog>
        )}
        {openDialogName === "Dark" && (
          <Dialog
            onClose={close}
            title="Search"
            subtitle="With a dark header"
            headerTone="dark"
            hasUnsavedInput={false}
          >
            <p>A header in the colours of the title bar.</p>
          </Dialog>
        )}
        {openDialogName === "Very wide" && (
          <Dialog onClose={close} title="Very wide" width={1240} hasUnsavedInput={false}>
            <p>At least 64 pixels narrower than the window.</p>
          </Dialog>
        )}
      </Example>
      <Example title="Confirmation dialogs">
        {["Delete", "Fail", "Ask"].map((name) => (
          <Button key={name} onClick={() => setOpenDialogName(name)}>
            {name}
          </Button>
        ))}
        <DropdownMenu>
          <DropdownMenuTrigger>
            <Button>From a menu</Button>
          </DropdownMenuTrigger>
          <DropdownMenuContent>
            <DropdownMenuItem icon={Trash2} danger onSelect={() => setOpenDialogName("Delete")}>
              Delete client
            </DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
        {openDialogName === "Delete" && (
          <ConfirmDialog
            onClose={close}
            title="Delete client"
            description="Are you sure you want to delete “Aarohan Textiles Private Limited”? This can't be undone."
            confirmLabel="Delete"
            tone="danger"
            onConfirm={() => wait(800)}
          />
        )}
        {openDialogName === "Fail" && (
          <ConfirmDialog
            onClose={close}
            title="Delete client"
            description="The server refuses."
            confirmLabel="Delete"
            tone="danger"
            onConfirm={async () => {
              await wait(300);
              throw new Error("Refused");
            }}
          />
        )}
        {openDialogName === "Ask" && (
          <ConfirmDialog
            onClose={close}
            title="Send 12 reminders?"
            description="Each client gets one mail."
            onConfirm={() => {}}
          />
        )}
      </Example>
      <Example title="A confirmation dialog in a clickable row">
        <ClickableRow />
      </Example>
    </>
  );
}

function ClickableRow() {
  const [clickCount, setClickCount] = useState(0);
  const [isConfirming, setIsConfirming] = useState(false);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/noStaticElementInteractions: simulates a table's row
    <div
      className="flex items-center gap-3 rounded-card border border-faint bg-card p-3"
      onClick={() => setClickCount(clickCount + 1)}
    >
      <output>Row clicked {clickCount} times</output>
      <Button
        size="icon-sm"
        variant="ghost"
        aria-label="Delete row"
        onClick={(event) => {
          event.stopPropagation();
          setIsConfirming(true);
        }}
      >
        <Trash2 size={14} />
      </Button>
      {isConfirming && (
        <ConfirmDialog
          onClose={() => setIsConfirming(false)}
          title="Delete row"
          description="Clicks in this dialog don't count as clicks on the row."
          onConfirm={() => {}}
        />
      )}
    </div>
  );
}
