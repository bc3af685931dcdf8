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

/** A form whose own dialog asks for a new designation. */
function ContactDialog({ onClose }: { onClose: () => void }) {
  const [designation, setDesignation] = useState("");
  const [isAdding, setIsAdding] = useState(false);
  const [submitted, setSubmitted] = useState(0);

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
          setSubmitted(submitted + 1);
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
          <output>Submitted {submitted} times</output>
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
  const [shown, setShown] = useState("");
  const close = () => setShown("");

  return (
    <>
      <Example title="Dialogs">
        {["A form", "Gray", "Blue", "Dark", "Very wide"].map((name) => (
          <Button key={name} onClick={() => setShown(name)}>
            {name}
          </Button>
        ))}
        {shown === "A form" && <ContactDialog onClose={close} />}
        {shown === "Gray" && (
          <Dialog
            onClose={close}
            title="Link Group"
            subtitle="Companies of one family"
            headerTone="gray"
            hasUnsavedInput={false}
          >
            <p>A tinted header with a rule under it.</p>
          </Dialog>
        )}
        {shown === "Blue" && (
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
        {shown === "Dark" && (
          <Dialog
            onClose={close}
            title="Search"
            subtitle="In the colours of the window"
            headerTone="dark"
            hasUnsavedInput={false}
          >
            <p>A header like the title bar.</p>
          </Dialog>
        )}
        {shown === "Very wide" && (
          <Dialog onClose={close} title="Very wide" width={1240} hasUnsavedInput={false}>
            <p>Never wider than the window less 64 pixels.</p>
          </Dialog>
        )}
      </Example>
      <Example title="Questions">
        {["Delete", "Fail", "Ask"].map((name) => (
          <Button key={name} onClick={() => setShown(name)}>
            {name}
          </Button>
        ))}
        <DropdownMenu>
          <DropdownMenuTrigger>
            <Button>From a menu</Button>
          </DropdownMenuTrigger>
          <DropdownMenuContent>
            <DropdownMenuItem icon={Trash2} danger onSelect={() => setShown("Delete")}>
              Delete client
            </DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
        {shown === "Delete" && (
          <ConfirmDialog
            onClose={close}
            title="Delete client"
            description="Are you sure you want to delete “Aarohan Textiles Private Limited”? This can't be undone."
            confirmLabel="Delete"
            tone="danger"
            onConfirm={() => wait(800)}
          />
        )}
        {shown === "Fail" && (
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
        {shown === "Ask" && (
          <ConfirmDialog
            onClose={close}
            title="Send 12 reminders?"
            description="Each client gets one mail."
            onConfirm={() => {}}
          />
        )}
      </Example>
      <Example title="Written inside something that can be clicked">
        <ClickableRow />
      </Example>
    </>
  );
}

function ClickableRow() {
  const [clicks, setClicks] = useState(0);
  const [asking, setAsking] = useState(false);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/noStaticElementInteractions: stands for a table's row
    <div
      className="flex items-center gap-3 rounded-card border border-faint bg-card p-3"
      onClick={() => setClicks(clicks + 1)}
    >
      <output>Row clicked {clicks} times</output>
      <Button
        size="icon-sm"
        variant="ghost"
        aria-label="Delete row"
        onClick={(event) => {
          event.stopPropagation();
          setAsking(true);
        }}
      >
        <Trash2 size={14} />
      </Button>
      {asking && (
        <ConfirmDialog
          onClose={() => setAsking(false)}
          title="Delete row"
          description="Its row doesn't hear the clicks in here."
          onConfirm={() => {}}
        />
      )}
    </div>
  );
}
