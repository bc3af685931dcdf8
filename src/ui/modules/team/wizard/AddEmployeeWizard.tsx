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
import { formatDisplayName, newStaffInput, splitName, staffChanges, staffFields } from "./staffForm";
import { AddressStep, EmploymentStep, PermissionsStep, PersonalStep } from "./steps";

const STEPS = ["Employment Details", "Personal Details", "Address", "Permissions"];
const [EMPLOYMENT, PERSONAL, ADDRESS, PERMISSIONS] = STEPS.keys();

const PERSONAL_FIELDS =
  /dateOfBirth|gender|idProof|maritalStatus|bloodGroup|educationSummary|fatherName|motherName|emergencyContact/;

/** Returns the step that contains the first field that the server refused. */
function findStepWithError(error: unknown): number | undefined {
  const [field] = Object.keys((error instanceof ApiError && error.fieldErrors) || {});
  if (!field) return undefined;
  if (field.startsWith("overrides")) return PERMISSIONS;
  if (/Address/.test(field)) return ADDRESS;
  return PERSONAL_FIELDS.test(field) ? PERSONAL : EMPLOYMENT;
}

interface AddEmployeeWizardProps {
  /** The staff member to edit. Without an id, the wizard adds a new one. */
  employeeId?: string;
  onClose: () => void;
}

export function AddEmployeeWizard({ employeeId, onClose }: AddEmployeeWizardProps) {
  const detail = useEmployeeDetail(employeeId);
  const overridesQuery = usePermissionOverrides(employeeId);
  const add = useAddStaff().mutateAsync;
  const update = useUpdateEmployee().mutateAsync;

  const form = useRecordForm(staffFields, detail.data, { recordKey: employeeId });
  const { values } = form;
  const permissionDraft = usePermissionDraft(
    overridesQuery.data?.overrides,
    useDialogState<PermissionDraft | undefined>(`${employeeId} permissions`, undefined),
  );
  const [step, setStep] = useState(EMPLOYMENT);
  /** Set while the staff member is saved, but the permissions aren't. Saving again then only sends the permissions. */
  const [savedMemberId, setSavedMemberId] = useState<string>();
  const isEditing = employeeId !== undefined;
  const name = formatDisplayName(values);

  async function saveMember(): Promise<string> {
    if (!isEditing) return (await add(newStaffInput(values))).id;
    if (form.isChanged) {
      form.set(splitName(name));
      await form.update(({ madeOf }, { before, values }) => {
        // First and last name are stored in one field, so a change of one needs the original values of both.
        const { firstName, lastName } = before;
        const changes = staffChanges(before, values);
        return update({ id: employeeId, ...changes, madeOf: { firstName, lastName, ...madeOf } });
      });
    }
    return employeeId;
  }

  const permissionSaving = useSaving(
    async (id: string) => {
      if (permissionDraft.isTouched) await permissionDraft.save(id);
    },
    {
      successMessage: isEditing
        ? { title: "Employee updated", body: `${name}'s details were saved.` }
        : { title: "Staff added", body: `${name} can now sign in with ${values.email.trim()}.` },
      errorTitle: `${name} was ${isEditing ? "updated" : "added"}, but the permissions were not saved`,
      close: onClose,
    },
  );
  const memberSaving = useSaving(saveMember, {
    errorTitle: isEditing ? "Could not save changes" : "Could not add staff",
    form: {
      explainError: form.explainError,
      showFieldErrors: (error) => {
        setStep(findStepWithError(error) ?? step);
        form.showFieldErrors(error);
      },
    },
    close: (id) => {
      setSavedMemberId(id);
      permissionSaving.save(id);
    },
  });
  const isSaving = memberSaving.isSaving || permissionSaving.isSaving;

  function save() {
    if (savedMemberId) return permissionSaving.save(savedMemberId);
    const isMissing = form.hasMissingFields(
      { ...(!name && { firstName: "First Name" }), ...(!isEditing && { email: "Email ID" }) },
      { title: "Missing details", body: "First name and email are required to add a staff member." },
    );
    if (isMissing) setStep(EMPLOYMENT);
    else memberSaving.save();
  }
  const stepPanel = useRef<HTMLElement>(null);
  function goToStep(nextStep: number) {
    if (reportIncompleteInput()) return;
    setStep(nextStep);
    // Focuses the first field of the step. The permissions step has none, so the panel gets the focus. If a permission
    // had it, pressing Enter again would change that permission.
    requestAnimationFrame(() => {
      const field = stepPanel.current?.querySelector<HTMLElement>("input:enabled, [role=combobox]:enabled");
      (field ?? stepPanel.current)?.focus();
    });
  }

  const stepContents = [
    <EmploymentStep key={EMPLOYMENT} form={form} employee={detail.data} />,
    <PersonalStep key={PERSONAL} form={form} />,
    <AddressStep key={ADDRESS} form={form} />,
    <QueryState key={PERMISSIONS} query={isEditing ? overridesQuery : NO_OVERRIDES_QUERY} noun="permissions">
      <PermissionsStep
        role={values.role}
        overrides={permissionDraft.overrides}
        onChange={permissionDraft.setOverrides}
      />
    </QueryState>,
  ];
  const title = isEditing ? "Edit Employee" : "Add Employee";
  const isLast = step === PERMISSIONS;
  return (
    <EditDialog
      title={title}
      subtitle={`Step ${step + 1} of ${STEPS.length}`}
      width={960}
      form={{ isChanged: form.isChanged || permissionDraft.isChanged }}
      onSave={isLast ? save : () => goToStep(step + 1)}
      isSaving={isSaving}
      canSave={!isEditing || detail.data !== undefined}
      saveLabel={isLast ? (isEditing ? "Save Changes" : "Save Employee") : "Next"}
      onClose={onClose}
      footerStart={
        step > EMPLOYMENT &&
        !savedMemberId && (
          <Button size="sm" disabled={isSaving} onClick={() => goToStep(step - 1)}>
            Back
          </Button>
        )
      }
    >
      <div className="grid min-h-108 grid-cols-[204px_minmax(0,1fr)] gap-6 short:min-h-0">
        <StepList title={title} current={step} />
        <section ref={stepPanel} tabIndex={-1} aria-label={STEPS[step]} className="outline-none">
          <h3 className="mb-3 font-bold text-heading text-primary">{STEPS[step]}</h3>
          {isEditing && !detail.data ? <QueryState query={detail} noun="employee" /> : stepContents[step]}
        </section>
      </div>
    </EditDialog>
  );
}

/** A new staff member has no stored overrides, so there is nothing to load. */
const NO_OVERRIDES_QUERY = { data: [], error: null, isFetching: false, refetch: () => {} };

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
