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

export const formatDisplayName = ({
  firstName,
  lastName,
}: Pick<StaffValues, "firstName" | "lastName">): string =>
  fullName({ firstName: firstName.trim(), lastName: lastName.trim() }).trim();

/**
 * The server stores both names as one, and returns its first word as the first name. The form has to contain them in the
 * same way, so that they can be compared: "Ravi Kumar", "Iyer" becomes "Ravi", "Kumar Iyer".
 */
export function splitName(displayName: string): Pick<StaffValues, "firstName" | "lastName"> {
  const [firstName, ...others] = displayName.split(/\s+/);
  return { firstName, lastName: others.join(" ") };
}

/**
 * Returns the form's values with the addresses to save. The form starts with a country, so an address that contains nothing
 * else counts as empty, and is replaced by `emptyAddress`. If "Permanent address same as present" is ticked, the present
 * address is used for both.
 */
function prepareAddressesForSaving<Empty>(values: StaffValues, emptyAddress: Empty) {
  const normalizeAddress = (address?: Address | null) =>
    address && [address.line1, address.city, address.state, address.pincode].some((part) => part?.trim())
      ? address
      : emptyAddress;
  const { presentAddress, permanentAddress, sameAsPresent } = values;
  return {
    ...values,
    presentAddress: normalizeAddress(presentAddress),
    permanentAddress: normalizeAddress(sameAsPresent ? presentAddress : permanentAddress),
  };
}

export const newStaffInput = (values: StaffValues): RendererInput<"team.addStaff"> => ({
  ...filledValues(employmentFields, values),
  email: values.email.trim(),
  displayName: formatDisplayName(values),
  profile: filledValues(profileFields, prepareAddressesForSaving(values, undefined)),
});

/** Returns only the fields that the user has changed, so that other users' changes to the same record aren't undone. */
export function staffChanges(
  before: StaffValues,
  values: StaffValues,
): Omit<RendererInput<"team.update">, "id"> {
  const name = formatDisplayName(values);
  // An empty address clears the stored one.
  const profile = changedFields(
    profileFields,
    prepareAddressesForSaving(before, {}),
    prepareAddressesForSaving(values, {}),
  );
  return {
    ...changedFields(employmentFields, before, values),
    ...(name !== formatDisplayName(before) && { displayName: name }),
    ...(Object.keys(profile).length > 0 && { profile }),
  };
}
