import { Database, Handshake } from "lucide-react";
import { useState } from "react";
import type { PicklistKey } from "@/contract/constants/settings";
import { type MasterListId, SECRETARIAL_MASTER_LISTS } from "@/rules/secretarial/common/masterLists";
import { ColoredList, NameList } from "@/ui/modules/settings/lists/NameList";
import { SubPages } from "@/ui/modules/settings/SubPages";
import { SecretarialList } from "./SecretarialList";

const COLORED = { id: "sla_status", label: "Client Agreement Status" } as const;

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
  { heading: "Lists", pages: [COLORED, ...PLAIN_LISTS] },
  { heading: "Secretarial", pages: SECRETARIAL_LISTS },
];

/** What the selects of the app offer. */
export function MasterDataView() {
  const [selected, setSelected] = useState<string>(COLORED.id);
  return (
    <SubPages groups={GROUPS} selected={selected} onSelect={setSelected}>
      <ListOf id={selected} />
    </SubPages>
  );
}

function ListOf({ id }: { id: string }) {
  const plain = PLAIN_LISTS.find((list) => list.id === id);
  if (plain) {
    return <NameList setting={plain.id} title={plain.label} icon={Database} addLabel={plain.addLabel} />;
  }
  const secretarial = SECRETARIAL_LISTS.find((list) => list.id === id);
  if (secretarial) return <SecretarialList id={secretarial.list} />;
  return <ColoredList setting={COLORED.id} title={COLORED.label} icon={Handshake} addLabel="+ Add Status" />;
}
