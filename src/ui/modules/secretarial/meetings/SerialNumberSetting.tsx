import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import { str } from "@/rules/secretarial/common/textAndNumbers";
import { usePermissions } from "@/ui/data/authStore";
import { useChangeSecretarialCompanyData } from "@/ui/data/secretarial";
import { FormField } from "@/ui/kit/fields/FormField";
import { Select } from "@/ui/kit/fields/Select";
import { useSaving } from "@/ui/records/useSaving";

const NONE = "__none__";
const MODES = [
  { value: NONE, label: "Select" },
  { value: "Continuous", label: "Continuous" },
  { value: "Restart", label: "Start from 1 in each financial year" },
];

/** The setting whether the serial numbers of a company's meetings start from 1 in each financial year. */
export function SerialNumberSetting({ company }: { company: SecretarialCompany }) {
  const { can } = usePermissions();
  const update = useChangeSecretarialCompanyData();
  const { save, isSaving } = useSaving(
    async (mode: string) => {
      await update.mutateAsync({
        company,
        change: ({ meetingSerialMode: _before, ...others }) =>
          mode === NONE ? others : { ...others, meetingSerialMode: mode },
      });
      return mode;
    },
    {
      successMessage: (mode) => (mode === NONE ? "Serial numbering cleared" : "Serial numbering saved"),
      errorTitle: "Could not save",
    },
  );
  return (
    <section className="shrink-0 rounded-card border border-faint bg-card px-4 py-3 shadow-card">
      <FormField
        label="Serial number of the meeting: should it be continuous or start from 1 in each financial year?"
        hint="Applies to Board, EGM and committee meetings. AGM serial numbers are always continuous and not based on the financial year."
      >
        <span className="w-72">
          <Select
            options={MODES}
            value={str(company.data.meetingSerialMode) || NONE}
            onValueChange={save}
            disabled={isSaving || !can("secretarial", "edit")}
          />
        </span>
      </FormField>
    </section>
  );
}
