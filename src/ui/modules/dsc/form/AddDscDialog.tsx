import { Building2, Check, User } from "lucide-react";
import { useState } from "react";
import type { ClientContact } from "@/contract/clientContacts";
import { type DscType, dscClasses } from "@/contract/constants/dsc";
import type { Dsc } from "@/contract/dsc";
import { generateDisplayId } from "@/rules/dsc/generateDisplayId";
import { useClientDetail } from "@/ui/data/clients";
import { useCreateDsc, useDscList, useUpdateDsc } from "@/ui/data/dsc";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { PasswordInput } from "@/ui/kit/fields/PasswordInput";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { Icon } from "@/ui/kit/Icon";
import { IconTile } from "@/ui/kit/IconTile";
import { StepMarker } from "@/ui/kit/StepMarker";
import { fullName } from "@/ui/kit/text";
import { ClientPicker } from "@/ui/records/ClientPicker";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { DateField, RecordField, SelectField, TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { reportIncompleteInput, useSaving } from "@/ui/records/useSaving";
import { ChoiceCard } from "./ChoiceCard";
import { HolderChoice } from "./HolderChoice";
import { MobileInput } from "./MobileInput";

const detailFields = fieldsFor<"dsc.create" | "dsc.update">()({
  displayId: "",
  holderName: "",
  mobile: null,
  issuedDate: null,
  expiryDate: "",
  dscClass: "Class 3",
  email: null,
  password: null,
});
const newFields = {
  ...detailFields,
  ...fieldsFor<"dsc.create">()({ clientId: "", dscType: null, holderContactId: "" }),
};

/** What the choice of a holder fills in, as it is without one. */
const NOBODY = { holderName: "", email: null, mobile: null };

const PHASE_LABEL = { setup: "Client & Type", details: "DSC Details" };
type Phase = keyof typeof PHASE_LABEL;

const DSC_TYPE_OPTIONS = [
  { type: "Client DSC", hint: "Pick the contact who holds the DSC.", icon: User, hue: "blue" },
  {
    type: "Organisational DSC",
    hint: "Issued in the company name; no individual holder.",
    icon: Building2,
    hue: "purple",
  },
] as const;

interface AddDscDialogProps {
  /** Whose certificate it is, where that is known. */
  initialClientId?: string;
  /** The certificate to edit. Without it the dialog adds one. */
  editing?: Dsc;
  onClose: () => void;
}

/** First whose certificate it is and who holds it, then what stands on it. An old one is only edited. */
export function AddDscDialog({ initialClientId, editing, onClose }: AddDscDialogProps) {
  const create = useCreateDsc();
  const update = useUpdateDsc();
  const certificates = useDscList();
  const form = useRecordForm(newFields, editing ?? { clientId: initialClientId });
  const { values, set } = form;
  const { clientId, dscType } = values;
  const [phase, setPhase] = useState<Phase>(editing ? "details" : "setup");
  const [holder, setHolder] = useState<ClientContact>();
  const [filledIn, setFilledIn] = useState<Partial<Record<keyof typeof NOBODY, string>>>({});
  const found = useClientDetail(editing ? undefined : clientId).data;
  const client = clientId ? found : undefined;
  const isSetUp = phase === "setup";

  function chooseHolder(contact: ClientContact | undefined) {
    setHolder(contact);
    set({ holderContactId: contact?.id ?? "" });
  }
  function chooseType(type: DscType) {
    chooseHolder(undefined);
    set({ dscType: type });
  }
  function goNext() {
    const { email, mobile } = holder ?? {};
    const found = {
      ...(client && dscType === "Organisational DSC" && { holderName: client.businessName }),
      ...(holder && { holderName: fullName(holder) }),
      ...(email && { email }),
      ...(mobile && { mobile }),
    };
    // It was another's, perhaps another client's. What was typed stays.
    const outdated = (["holderName", "email", "mobile"] as const).filter(
      (name) => filledIn[name] !== undefined && filledIn[name] === values[name],
    );
    set({ ...Object.fromEntries(outdated.map((name) => [name, NOBODY[name]])), ...found });
    setFilledIn(found);
    setPhase("details");
  }

  /** The typed number, or one that is free. It stays in the form: a second try is about the same certificate. */
  async function displayId(): Promise<string> {
    if (values.displayId.trim()) return values.displayId.trim();
    const { data = [] } = await certificates.refetch({ throwOnError: true });
    const id = generateDisplayId(data.map((certificate) => certificate.displayId));
    set({ displayId: id });
    return id;
  }
  const { save, isSaving } = useSaving(
    async () => {
      if (!editing) return create.mutateAsync({ ...form.filledValues(), displayId: await displayId() });
      return form.update(async (changes) => {
        if (changes.displayId !== undefined) changes.displayId = await displayId();
        return update.mutateAsync({ id: editing.id, ...changes });
      });
    },
    {
      successMessage: ({ holderName, clientName }) =>
        editing
          ? "DSC updated"
          : { title: "DSC added", body: `${holderName} has been registered for ${clientName}.` },
      errorTitle: "Could not save DSC",
      form,
      close: onClose,
    },
  );

  const filled = [values.holderName.trim(), values.expiryDate].filter(Boolean).length;
  return (
    <EditDialog
      title={editing ? "Edit DSC" : "Add DSC"}
      subtitle={editing ? undefined : "Select a client and configure DSC details"}
      onClose={onClose}
      form={form}
      onSave={isSetUp ? goNext : save}
      isSaving={isSaving}
      canSave={isSetUp ? client !== undefined && dscType !== null : filled === 2}
      saveLabel={isSetUp ? "Next: DSC Details ›" : editing ? "✓ Save Changes" : "✓ Save DSC"}
      footerStart={
        !isSetUp &&
        !editing && (
          <Button size="sm" disabled={isSaving} onClick={() => reportIncompleteInput() || setPhase("setup")}>
            Back
          </Button>
        )
      }
      footerNote={isSetUp ? undefined : `${filled} / 2 filled`}
    >
      {!editing && <Steps current={phase} />}
      {isSetUp ? (
        <>
          <h3 className="mb-2 font-semibold text-primary">Select Client</h3>
          <ClientPicker
            client={client}
            isFixed={initialClientId !== undefined}
            placeholder="Type business name or code…"
            onChoose={(id) => {
              chooseHolder(undefined);
              set({ clientId: id });
            }}
          />
          <h3 className="mt-4 mb-2 font-semibold text-primary">DSC Type</h3>
          {client ? (
            <div className="grid grid-cols-2 gap-3">
              {DSC_TYPE_OPTIONS.map(({ type, hint, icon, hue }) => (
                <ChoiceCard
                  key={type}
                  isChosen={type === dscType}
                  // Whoever comes back from the details goes on here.
                  autoFocus={type === dscType}
                  onClick={() => chooseType(type)}
                  leading={<IconTile icon={icon} hue={hue} />}
                  title={type}
                  lines={[hint]}
                >
                  {type === dscType && <Icon icon={Check} size={16} color="brand" />}
                </ChoiceCard>
              ))}
            </div>
          ) : (
            <p className="rounded-control border border-faint px-3 py-2.5 text-subtle">
              Select a client above to choose a DSC type.
            </p>
          )}
          {client && dscType === "Client DSC" && (
            <HolderChoice clientId={clientId} holder={holder} onChoose={chooseHolder} />
          )}
        </>
      ) : (
        <>
          <div className="mb-4 flex items-center gap-2 rounded-control bg-header px-3 py-2">
            <Badge variant="brand">{editing?.clientName ?? client?.businessName}</Badge>
            {holder && <Badge>{fullName(holder)}</Badge>}
            <span className="ml-auto font-medium text-secondary">{dscType}</span>
          </div>
          <h3 className="mb-2 font-semibold text-primary">DSC details</h3>
          <FieldGrid columns={3}>
            {/* Else the focus of "Next" would be on "Cancel". */}
            <TextField form={form} name="displayId" label="ID" mono placeholder="Enter ID" autoFocus />
            <TextField form={form} name="holderName" label="Name" required placeholder="Holder name" />
            <RecordField form={form} name="mobile" label="Mobile No">
              {({ value, onChange }) => <MobileInput value={value ?? ""} onChange={onChange} />}
            </RecordField>
            <DateField form={form} name="issuedDate" label="Issued Date" />
            <DateField form={form} name="expiryDate" label="Expiry Date" required />
            <SelectField
              form={form}
              name="dscClass"
              label="Class"
              placeholder="Class"
              options={optionsFromNames(dscClasses)}
            />
            <TextField
              form={form}
              name="email"
              label="Email Id"
              type="email"
              placeholder="name@company.example"
            />
            <RecordField
              form={form}
              name="password"
              label="Password"
              hint={editing && "Leave blank to keep the existing password."}
            >
              {({ value, onChange }) => (
                // An emptied field is as if nobody had touched it: else the stored password would go.
                <PasswordInput value={value ?? ""} onChange={(typed) => onChange(typed || null)} />
              )}
            </RecordField>
          </FieldGrid>
        </>
      )}
    </EditDialog>
  );
}

const Steps = ({ current }: { current: Phase }) => (
  <ol className="mb-4 flex gap-6 border-faint border-b pb-3">
    {(["setup", "details"] as const).map((phase, index) => (
      <li
        key={phase}
        aria-current={phase === current ? "step" : undefined}
        className={cn(
          "flex items-center gap-2 text-control",
          phase === current ? "font-semibold text-primary" : "text-subtle",
        )}
      >
        <StepMarker
          index={index + 1}
          active={phase === current}
          done={phase === "setup" && current === "details"}
        />
        {PHASE_LABEL[phase]}
      </li>
    ))}
  </ol>
);
