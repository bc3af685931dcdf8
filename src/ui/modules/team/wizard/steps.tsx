import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import type { EmployeeDetail } from "@/contract/team";
import { getRoleDefaults } from "@/rules/team/permissionOverrides";
import { usePermissions } from "@/ui/data/authStore";
import { useRoles } from "@/ui/data/roles";
import { ComingSoonFields } from "@/ui/kit/fields/ComingSoonFields";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { Select } from "@/ui/kit/fields/Select";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { PermissionOverridesGrid } from "@/ui/modules/team/permissions/PermissionOverridesGrid";
import { DialogSection, FieldGrid } from "@/ui/records/FormSection";
import { PicklistField } from "@/ui/records/PicklistField";
import { QueryState } from "@/ui/records/QueryState";
import { CheckboxField, DateField, SelectField, TextField } from "@/ui/records/RecordFields";
import type { FormOf } from "@/ui/records/useRecordForm";
import { ReportingToField, ShiftField } from "./StaffSelects";
import type { StaffValues } from "./staffForm";

interface StepProps {
  form: FormOf<StaffValues>;
}

const DEFAULT_ROLES = ["Admin", "Manager", "Employee", "Articleship Trainee"];
const EXPERIENCE_LEVELS = ["Fresher", "1-3 years", "3-5 years", "5+ years"];

export function EmploymentStep({ form, employee }: StepProps & { employee?: EmployeeDetail }) {
  const roles = useRoles().data?.map(({ name }) => name) ?? DEFAULT_ROLES;
  // Except for the firm's owner, staff members can't change their own pay, designation and dates.
  const areTermsLocked = usePermissions().isForbiddenSelfApproval(employee?.id);
  return (
    <FieldGrid columns={3}>
      <TextField form={form} name="firstName" label="First Name" required />
      <TextField form={form} name="lastName" label="Last Name" />
      <TextField form={form} name="email" label="Email ID" type="email" required disabled={!!employee} />
      <TextField form={form} name="mobile" label="Mobile Number" mono />
      <PicklistField
        form={form}
        name="designation"
        label="Designation"
        required
        list="designations"
        noun="designation"
        usesDefaultsIfEmpty
        disabled={areTermsLocked}
      />
      <SelectField
        form={form}
        name="role"
        label="Role"
        required
        placeholder="Select.."
        options={optionsFromNames(roles, form.values.role)}
      />
      <PicklistField
        form={form}
        name="department"
        label="Department"
        list="departments"
        noun="department"
        usesDefaultsIfEmpty
      />
      <ReportingToField form={form} employeeId={employee?.id} leaderName={employee?.reportingToName} />
      <ShiftField form={form} />
      <FormField label="Employee ID">
        <Input disabled placeholder="Auto-generated" />
      </FormField>
      <DateField form={form} name="joiningDate" label="Joining Date" disabled={areTermsLocked} />
      <DateField form={form} name="resignationDate" label="Resignation Date" disabled={areTermsLocked} />
      <TextField form={form} name="monthlySalary" label="Salary" mono disabled={areTermsLocked} />
      <TextField form={form} name="costPerHour" label="Cost Per Hour" mono disabled={areTermsLocked} />
      <TextField form={form} name="billingRatePerHour" label="Billing Rate" mono disabled={areTermsLocked} />
      <ComingSoonFields>
        <FormField label="Work Experience">
          <Select placeholder="Select.." options={optionsFromNames(EXPERIENCE_LEVELS)} />
        </FormField>
        <FormField label="Status">
          <Select defaultValue="Confirmed" options={optionsFromNames(["Confirmed", "On Probation"])} />
        </FormField>
      </ComingSoonFields>
      <DateField form={form} name="confirmationDate" label="Confirmation Date" disabled={areTermsLocked} />
      {areTermsLocked && (
        <p className="col-span-full text-small text-subtle">
          You can't change your own pay, designation and dates. Ask a colleague who can do this.
        </p>
      )}
    </FieldGrid>
  );
}

export const PersonalStep = ({ form }: StepProps) => (
  <FieldGrid columns={3}>
    <DateField form={form} name="dateOfBirth" label="Date Of Birth" />
    <PicklistField form={form} name="gender" label="Gender" list="genders" noun="gender" />
    <PicklistField
      form={form}
      name="idProofType"
      label="ID Proof"
      list="employee_id_proof_types"
      noun="ID proof type"
    />
    <TextField form={form} name="idProofNumber" label="ID No" mono />
    <PicklistField
      form={form}
      name="maritalStatus"
      label="Marital Status"
      list="marital_statuses"
      noun="marital status"
    />
    <PicklistField form={form} name="bloodGroup" label="Blood Group" list="blood_groups" noun="blood group" />
    <PicklistField
      form={form}
      name="educationSummary"
      label="Education"
      list="education_levels"
      noun="education level"
    />
    <TextField form={form} name="fatherName" label="Father Name" />
    <TextField form={form} name="motherName" label="Mother Name" />
    <TextField form={form} name="emergencyContactName" label="Emergency Contact Name" />
    <TextField form={form} name="emergencyContactPhone" label="Emergency Contact No" mono />
  </FieldGrid>
);

const AddressSection = ({
  form,
  title,
  field,
}: StepProps & { title: string; field: "presentAddress" | "permanentAddress" }) => (
  <DialogSection title={title} columns={3}>
    <TextField form={form} name={`${field}.line1`} label="Address Line 1" />
    <TextField form={form} name={`${field}.line2`} label="Address Line 2" />
    <TextField form={form} name={`${field}.city`} label="City" />
    <PicklistField form={form} name={`${field}.state`} label="State" list="contact_states" noun="state" />
    <SelectField
      form={form}
      name={`${field}.country`}
      label="Country"
      options={optionsFromNames(["India"], form.values[field]?.country ?? undefined)}
    />
    <TextField form={form} name={`${field}.pincode`} label="Pincode" mono />
  </DialogSection>
);

export const AddressStep = ({ form }: StepProps) => (
  <>
    <AddressSection form={form} title="Present Address" field="presentAddress" />
    <div className="mb-4">
      <CheckboxField form={form} name="sameAsPresent" label="Permanent address same as present" />
    </div>
    {!form.values.sameAsPresent && (
      <AddressSection form={form} title="Permanent Address" field="permanentAddress" />
    )}
  </>
);

interface PermissionsStepProps {
  /** The name of the chosen role. */
  role: string;
  overrides: readonly PermissionOverrideEntry[];
  onChange: (overrides: PermissionOverrideEntry[]) => void;
}

export function PermissionsStep({ role, overrides, onChange }: PermissionsStepProps) {
  const roles = useRoles();
  const selectedRole = roles.data?.find(({ name }) => name === role);
  return (
    <>
      <p className="mb-3 text-small text-subtle">
        “Grant” shows what {role || "the selected role"} already gives by default — click it to revoke that
        access for this person. “—” means the role grants nothing there by default — click it to grant access
        anyway.
      </p>
      <div className="overflow-hidden rounded-card border border-faint">
        <QueryState query={roles} noun="roles">
          <PermissionOverridesGrid
            value={overrides}
            onChange={onChange}
            roleDefaults={selectedRole && getRoleDefaults(selectedRole)}
          />
        </QueryState>
      </div>
    </>
  );
}
