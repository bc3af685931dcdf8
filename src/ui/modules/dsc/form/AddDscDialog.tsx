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
import { HolderPicker } from "./HolderPicker";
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
const newDscFields = {
  ...detailFields,
  ...fieldsFor<"dsc.create">()({ clientId: "", dscType: null, holderContactId: "" }),
};

/** The fields that are filled with the holder's data, with their values if no holder is selected. */
const NO_HOLDER = { holderName: "", email: null, mobile: null };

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
  /** The client of the new DSC. If given, the user can't select another one. */
  initialClientId?: string;
  /** The DSC to edit. Without it, the dialog adds a new one. */
  editing?: Dsc;
  onClose: () => void;
}

/**
 * Adds or edits a digital signature certificate (DSC). A new one is added in two phases: first its client, type and holder,
 * then its details. Editing only has the second phase.
 */
export function AddDscDialog({ initialClientId, editing, onClose }: AddDscDialogProps) {
  const createDsc = useCreateDsc();
  const updateDsc = useUpdateDsc();
  const dscQuery = useDscList();
  const form = useRecordForm(newDscFields, editing ?? { clientId: initialClientId });
  const { values, set } = form;
  const { clientId, dscType } = values;
  const [phase, setPhase] = useState<Phase>(editing ? "details" : "setup");
  const [holder, setHolder] = useState<ClientContact>();
  const [autofilledValues, setAutofilledValues] = useState<Partial<Record<keyof typeof NO_HOLDER, string>>>(
    {},
  );
  const clientDetail = useClientDetail(editing ? undefined : clientId).data;
  const client = clientId ? clientDetail : undefined;
  const isSetupPhase = phase === "setup";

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
    const newAutofilledValues = {
      ...(client && dscType === "Organisational DSC" && { holderName: client.businessName }),
      ...(holder && { holderName: fullName(holder) }),
      ...(email && { email }),
      ...(mobile && { mobile }),
    };
    // Clears the previous holder's data, but not what the user has typed.
    const outdatedFields = (["holderName", "email", "mobile"] as const).filter(
      (name) => autofilledValues[name] !== undefined && autofilledValues[name] === values[name],
    );
    set({
      ...Object.fromEntries(outdatedFields.map((name) => [name, NO_HOLDER[name]])),
      ...newAutofilledValues,
    });
    setAutofilledValues(newAutofilledValues);
    setPhase("details");
  }

  /**
   * Returns the id that the user has typed, or generates an unused one. The form stores the generated id, so that another
   * attempt to save sends the same id.
   */
  async function getDisplayId(): Promise<string> {
    if (values.displayId.trim()) return values.displayId.trim();
    const { data = [] } = await dscQuery.refetch({ throwOnError: true });
    const id = generateDisplayId(data.map((dsc) => dsc.displayId));
    set({ displayId: id });
    return id;
  }
  const { save, isSaving } = useSaving(
    async () => {
      if (!editing) return createDsc.mutateAsync({ ...form.filledValues(), displayId: await getDisplayId() });
      return form.update(async (changes) => {
        if (changes.displayId !== undefined) changes.displayId = await getDisplayId();
        return updateDsc.mutateAsync({ id: editing.id, ...changes });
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

  const filledCount = [values.holderName.trim(), values.expiryDate].filter(Boolean).length;
  return (
    <EditDialog
      title={editing ? "Edit DSC" : "Add DSC"}
      subtitle={editing ? undefined : "Select a client and configure DSC details"}
      onClose={onClose}
      form={form}
      onSave={isSetupPhase ? goNext : save}
      isSaving={isSaving}
      canSave={isSetupPhase ? client !== undefined && dscType !== null : filledCount === 2}
      saveLabel={isSetupPhase ? "Next: DSC Details ›" : editing ? "✓ Save Changes" : "✓ Save DSC"}
      footerStart={
        !isSetupPhase &&
        !editing && (
          <Button size="sm" disabled={isSaving} onClick={() => reportIncompleteInput() || setPhase("setup")}>
            Back
          </Button>
        )
      }
      footerNote={isSetupPhase ? undefined : `${filledCount} / 2 filled`}
    >
      {!editing && <PhaseList current={phase} />}
      {isSetupPhase ? (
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
                  isSelected={type === dscType}
                  // For users who return from the second phase.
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
            <HolderPicker clientId={clientId} holder={holder} onChoose={chooseHolder} />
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
            {/* The focused button "Next" disappears. Without `autoFocus`, the focus would move to "Cancel". */}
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
                // An emptied field gets its initial value null, so that saving doesn't delete the stored password.
                <PasswordInput value={value ?? ""} onChange={(typed) => onChange(typed || null)} />
              )}
            </RecordField>
          </FieldGrid>
        </>
      )}
    </EditDialog>
  );
}

const PhaseList = ({ current }: { current: Phase }) => (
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
