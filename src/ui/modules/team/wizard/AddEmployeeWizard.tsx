import { useRef, useState } from "react";
import type { PermissionDraft } from "@/rules/team/permissionDraft";
import { ApiError } from "@/ui/data/api/ApiError";
import { usePermissionOverrides } from "@/ui/data/permissionOverrides";
import { useAddStaff, useEmployeeDetail, useUpdateEmployee } from "@/ui/data/team";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { usePermissionDraft } from "@/ui/modules/team/permissions/usePermissionDraft";
import { useDialogState } from "@/ui/navigation/useDialogState";
import { EditDialog } from "@/ui/records/EditDialog";
import { QueryState } from "@/ui/records/QueryState";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { reportIncompleteInput, useSaving } from "@/ui/records/useSaving";
import { displayNameOf, newStaff, staffChanges, staffFields } from "./staffForm";
import { AddressStep, EmploymentStep, PermissionsStep, PersonalStep } from "./steps";

const STEPS = ["Employment Details", "Personal Details", "Address", "Permissions"];
const [EMPLOYMENT, PERSONAL, ADDRESS, PERMISSIONS] = STEPS.keys();

const PERSONAL_FIELDS =
  /dateOfBirth|gender|idProof|maritalStatus|bloodGroup|educationSummary|fatherName|motherName|emergencyContact/;

/** Where the first refused field stands. */
function stepOf(error: unknown): number | undefined {
  const [field] = Object.keys((error instanceof ApiError && error.fieldErrors) || {});
  if (!field) return undefined;
  if (field.startsWith("overrides")) return PERMISSIONS;
  if (/Address/.test(field)) return ADDRESS;
  return PERSONAL_FIELDS.test(field) ? PERSONAL : EMPLOYMENT;
}

interface AddEmployeeWizardProps {
  /** The member to edit. Without it the wizard adds one. */
  employeeId?: string;
  onClose: () => void;
}

export function AddEmployeeWizard({ employeeId, onClose }: AddEmployeeWizardProps) {
  const detail = useEmployeeDetail(employeeId);
  const stored = usePermissionOverrides(employeeId);
  const add = useAddStaff().mutateAsync;
  const update = useUpdateEmployee().mutateAsync;

  const form = useRecordForm(staffFields, detail.data, { recordKey: employeeId });
  const { values } = form;
  const overrides = usePermissionDraft(
    stored.data?.overrides,
    useDialogState<PermissionDraft | undefined>(`${employeeId} permissions`, undefined),
  );
  const [step, setStep] = useState(EMPLOYMENT);
  /** Who is saved already, while his permissions aren't. */
  const [savedId, setSavedId] = useState<string>();
  const isEditing = employeeId !== undefined;
  const name = displayNameOf(values);

  async function saveMember(): Promise<string> {
    if (!isEditing) return (await add(newStaff(values))).id;
    if (form.isChanged) {
      await form.update(({ madeOf }, { before, values }) => {
        // Both names are stored as one.
        const { firstName, lastName } = before;
        const changes = staffChanges(before, values);
        return update({ id: employeeId, ...changes, madeOf: { firstName, lastName, ...madeOf } });
      });
    }
    return employeeId;
  }

  const permissions = useSaving(
    async (id: string) => {
      if (overrides.isTouched) await overrides.save(id);
    },
    {
      successMessage: isEditing
        ? { title: "Employee updated", body: `${name}'s details were saved.` }
        : { title: "Staff added", body: `${name} can now sign in with ${values.email.trim()}.` },
      errorTitle: `${name} was ${isEditing ? "updated" : "added"}, but the permissions were not saved`,
      close: onClose,
    },
  );
  const member = useSaving(saveMember, {
    errorTitle: isEditing ? "Could not save changes" : "Could not add staff",
    form: {
      explainError: form.explainError,
      showFieldErrors: (error) => {
        setStep(stepOf(error) ?? step);
        form.showFieldErrors(error);
      },
    },
    close: (id) => {
      setSavedId(id);
      permissions.save(id);
    },
  });
  const isSaving = member.isSaving || permissions.isSaving;

  function save() {
    if (savedId) return permissions.save(savedId);
    const isMissing = form.hasMissingFields(
      { ...(!name && { firstName: "First Name" }), ...(!isEditing && { email: "Email ID" }) },
      { title: "Missing details", body: "First name and email are required to add a staff member." },
    );
    if (isMissing) setStep(EMPLOYMENT);
    else member.save();
  }
  const panel = useRef<HTMLElement>(null);
  function go(to: number) {
    if (reportIncompleteInput()) return;
    setStep(to);
    // One goes on typing in the step's first field. Among the permissions, the next Enter would change one.
    requestAnimationFrame(() => {
      const field = panel.current?.querySelector<HTMLElement>("input:enabled, [role=combobox]:enabled");
      (field ?? panel.current)?.focus();
    });
  }

  const content = [
    <EmploymentStep key={EMPLOYMENT} form={form} employee={detail.data} />,
    <PersonalStep key={PERSONAL} form={form} />,
    <AddressStep key={ADDRESS} form={form} />,
    <QueryState key={PERMISSIONS} query={isEditing ? stored : NOTHING_STORED} noun="permissions">
      <PermissionsStep role={values.role} overrides={overrides.overrides} onChange={overrides.change} />
    </QueryState>,
  ];
  const title = isEditing ? "Edit Employee" : "Add Employee";
  const isLast = step === PERMISSIONS;
  return (
    <EditDialog
      title={title}
      subtitle={`Step ${step + 1} of ${STEPS.length}`}
      width={960}
      form={{ isChanged: form.isChanged || overrides.isChanged }}
      onSave={isLast ? save : () => go(step + 1)}
      isSaving={isSaving}
      canSave={!isEditing || detail.data !== undefined}
      saveLabel={isLast ? (isEditing ? "Save Changes" : "Save Employee") : "Next"}
      onClose={onClose}
      footerStart={
        step > EMPLOYMENT &&
        !savedId && (
          <Button size="sm" disabled={isSaving} onClick={() => go(step - 1)}>
            Back
          </Button>
        )
      }
    >
      <div className="grid min-h-108 grid-cols-[204px_minmax(0,1fr)] gap-6 short:min-h-0">
        <StepList title={title} current={step} />
        <section ref={panel} tabIndex={-1} aria-label={STEPS[step]} className="outline-none">
          <h3 className="mb-3 font-bold text-heading text-primary">{STEPS[step]}</h3>
          {isEditing && !detail.data ? <QueryState query={detail} noun="employee" /> : content[step]}
        </section>
      </div>
    </EditDialog>
  );
}

/** Somebody new has no overrides to wait for. */
const NOTHING_STORED = { data: [], error: null, isFetching: false, refetch: () => {} };

const StepList = ({ title, current }: { title: string; current: number }) => (
  <div className="border-faint border-r pr-3">
    <p className="mb-3 text-small text-subtle">Teams › {title}</p>
    <ol className="sticky top-0 flex flex-col gap-1">
      {STEPS.map((name, index) => (
        <li
          key={name}
          aria-current={index === current ? "step" : undefined}
          className={cn(
            "flex items-center gap-2.5 rounded-control px-2 py-2",
            index === current ? "bg-brand-tint font-semibold text-brand" : "text-muted",
          )}
        >
          <span
            className={cn(
              "grid size-6 shrink-0 place-items-center rounded-full font-semibold text-small",
              index === current ? "bg-brand text-on-brand" : "bg-header text-subtle",
              index < current && "bg-success-tint text-success",
            )}
          >
            {index < current ? "✓" : index + 1}
          </span>
          {name}
        </li>
      ))}
    </ol>
  </div>
);
