import type { RendererInput } from "@/contract/registry";
import type { Address } from "@/contract/team";
import { fullName } from "@/ui/kit/text";
import { changedFields, fieldsFor, filledValues, localField, type ValuesOf } from "@/ui/records/fieldsFor";

const NO_ADDRESS = { line1: "", line2: "", city: "", state: "", pincode: "", country: "India" };

const employmentFields = fieldsFor<"team.addStaff" | "team.update">()({
  mobile: null,
  role: "",
  designation: null,
  department: null,
  reportingTo: null,
  shift: null,
  joiningDate: null,
});
const profileFields = fieldsFor<"team.addStaff" | "team.update", "profile">()({
  resignationDate: null,
  confirmationDate: null,
  monthlySalary: null,
  costPerHour: null,
  billingRatePerHour: null,
  dateOfBirth: null,
  gender: null,
  idProofType: null,
  idProofNumber: null,
  maritalStatus: null,
  bloodGroup: null,
  educationSummary: null,
  fatherName: null,
  motherName: null,
  emergencyContactName: null,
  emergencyContactPhone: null,
  presentAddress: NO_ADDRESS,
  permanentAddress: NO_ADDRESS,
  sameAsPresent: false,
});
export const staffFields = {
  firstName: localField(""),
  lastName: localField(""),
  email: localField(""),
  ...employmentFields,
  ...profileFields,
};
export type StaffValues = ValuesOf<typeof staffFields>;

export const displayNameOf = ({ firstName, lastName }: Pick<StaffValues, "firstName" | "lastName">): string =>
  fullName({ firstName: firstName.trim(), lastName: lastName.trim() }).trim();

/** An address that says nothing of where somebody lives is none. */
function withAddresses<None>(values: StaffValues, none: None) {
  const settled = (address?: Address | null) =>
    address && [address.line1, address.city, address.state, address.pincode].some((part) => part?.trim())
      ? address
      : none;
  const { presentAddress, permanentAddress, sameAsPresent } = values;
  return {
    ...values,
    presentAddress: settled(presentAddress),
    permanentAddress: settled(sameAsPresent ? presentAddress : permanentAddress),
  };
}

export const newStaff = (values: StaffValues): RendererInput<"team.addStaff"> => ({
  ...filledValues(employmentFields, values),
  email: values.email.trim(),
  displayName: displayNameOf(values),
  profile: filledValues(profileFields, withAddresses(values, undefined)),
});

/** Only what differs from the record, so that a colleague's changes stay. */
export function staffChanges(
  before: StaffValues,
  values: StaffValues,
): Omit<RendererInput<"team.update">, "id"> {
  const name = displayNameOf(values);
  // An empty address clears the stored one.
  const profile = changedFields(profileFields, withAddresses(before, {}), withAddresses(values, {}));
  return {
    ...changedFields(employmentFields, before, values),
    ...(name !== displayNameOf(before) && { displayName: name }),
    ...(Object.keys(profile).length > 0 && { profile }),
  };
}
