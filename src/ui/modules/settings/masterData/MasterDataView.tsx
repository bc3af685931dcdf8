import { Database, Handshake } from "lucide-react";
import { useState } from "react";
import type { PicklistKey } from "@/contract/constants/settings";
import { type MasterListId, SECRETARIAL_MASTER_LISTS } from "@/rules/secretarial/common/masterLists";
import { ColoredListEditor, NameListEditor } from "@/ui/modules/settings/lists/NameListEditor";
import { SubPagesLayout } from "@/ui/modules/settings/SubPagesLayout";
import { SecretarialList } from "./SecretarialList";

const COLORED_LIST = { id: "sla_status", label: "Client Agreement Status" } as const;

const PLAIN_LISTS: { id: PicklistKey; label: string; addLabel: string }[] = [
  { id: "billing_frequency", label: "Billing Frequency", addLabel: "+ Add Frequency" },
  { id: "service_tax_rates", label: "Service Tax Rates", addLabel: "+ Add Tax Rate" },
  { id: "service_exemption_reasons", label: "Service Exemption Reasons", addLabel: "+ Add Reason" },
  { id: "business_entities", label: "Business Entity", addLabel: "+ Add Entity" },
  { id: "client_sources", label: "Client Sources", addLabel: "+ Add Source" },
  { id: "contact_din_statuses", label: "Contact DIN Status", addLabel: "+ Add Status" },
  { id: "contact_states", label: "States (Contact/Employee Address)", addLabel: "+ Add State" },
  { id: "employee_id_proof_types", label: "Employee ID Proof Types", addLabel: "+ Add ID Proof Type" },
  { id: "genders", label: "Gender", addLabel: "+ Add Option" },
  { id: "marital_statuses", label: "Marital Status", addLabel: "+ Add Option" },
  { id: "blood_groups", label: "Blood Group", addLabel: "+ Add Blood Group" },
  { id: "education_levels", label: "Education", addLabel: "+ Add Education" },
];

const SECRETARIAL_LISTS = (Object.keys(SECRETARIAL_MASTER_LISTS) as MasterListId[]).map((list) => ({
  id: `secretarial-${list}`,
  label: SECRETARIAL_MASTER_LISTS[list].label,
  list,
}));

const GROUPS = [
  { heading: "Lists", pages: [COLORED_LIST, ...PLAIN_LISTS] },
  { heading: "Secretarial", pages: SECRETARIAL_LISTS },
];

/** The options of selects throughout the app, such as the genders of staff members. */
export function MasterDataView() {
  const [selected, setSelected] = useState<string>(COLORED_LIST.id);
  return (
    <SubPagesLayout groups={GROUPS} selected={selected} onSelect={setSelected}>
      <SelectedMasterList id={selected} />
    </SubPagesLayout>
  );
}

function SelectedMasterList({ id }: { id: string }) {
  const plainList = PLAIN_LISTS.find((list) => list.id === id);
  if (plainList) {
    return (
      <NameListEditor
        setting={plainList.id}
        title={plainList.label}
        icon={Database}
        addLabel={plainList.addLabel}
      />
    );
  }
  const secretarialList = SECRETARIAL_LISTS.find((list) => list.id === id);
  if (secretarialList) return <SecretarialList id={secretarialList.list} />;
  return (
    <ColoredListEditor
      setting={COLORED_LIST.id}
      title={COLORED_LIST.label}
      icon={Handshake}
      addLabel="+ Add Status"
    />
  );
}
