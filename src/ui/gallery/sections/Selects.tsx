import { useState } from "react";
import { Example } from "@/ui/gallery/Example";
import { Button } from "@/ui/kit/Button";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { MultiSelect } from "@/ui/kit/fields/MultiSelect";
import { Select } from "@/ui/kit/fields/Select";
import type { SelectOption } from "@/ui/kit/fields/selectOptions";
import { Dialog } from "@/ui/kit/overlays/Dialog";

const toOption = (text: string): SelectOption => ({ value: text, label: text });

const statuses = [
  ...["Active", "Inactive", "On hold"].map(toOption),
  { value: "Struck off", label: "Struck off", disabled: true },
];
const states = ["Andhra Pradesh", "Assam", "Bihar", "Chhattisgarh", "Delhi", "Goa", "Gujarat", "Haryana"]
  .concat("Himachal Pradesh", "Jharkhand", "Karnataka", "Kerala", "Madhya Pradesh", "Maharashtra", "Manipur")
  .map(toOption);
const clients = Array.from({ length: 2000 }, (_, index) => ({
  value: String(index),
  label: `CL-${String(index).padStart(4, "0")} ${["Aarohan Textiles", "Girnar Steel Rolling Mills", "Deepam Family"][index % 3]} ${["Private Limited", "Trust", "LLP"][index % 4] ?? "of the Western Districts and Associates"}`,
}));

export function Selects() {
  const [status, setStatus] = useState("Active");
  const [state, setState] = useState("Maharashtra");
  const [client, setClient] = useState("1200");
  const [source, setSource] = useState("");
  const [sources, setSources] = useState(["Referral", "Website"]);
  const [assignees, setAssignees] = useState<string[]>([]);

  const [isAdding, setIsAdding] = useState(false);
  const [submitCount, setSubmitCount] = useState(0);

  const addSource = async (name: string) => {
    await new Promise((resolve) => setTimeout(resolve, 400));
    if (name === "Fail") throw new Error("The list of sources can't be changed now.");
    setSources([...sources, name]);
  };

  return (
    <>
      <Example title="A short list, a long list, and 2,000 options">
        <FormField label="Status" className="w-64">
          <Select value={status} onValueChange={setStatus} options={statuses} placeholder="Select" />
        </FormField>
        <FormField label="State" className="w-64">
          <Select value={state} onValueChange={setState} options={states} placeholder="Select state" />
        </FormField>
        <FormField label="Client" required className="w-64">
          <Select value={client} onValueChange={setClient} options={clients} placeholder="Select client" />
        </FormField>
      </Example>
      <Example title="With an option to add a new value">
        <FormField label="Source" className="w-64">
          <Select
            value={source}
            onValueChange={setSource}
            options={sources.map(toOption)}
            placeholder="Select"
            addNew={{ label: "source", onAdd: addSource }}
          />
        </FormField>
        <FormField label="Source, long list" className="w-64">
          <Select
            value={source}
            onValueChange={setSource}
            options={[...sources, ...states.map(({ label }) => label)].map(toOption)}
            placeholder="Select"
            addNew={{ label: "source", onAdd: addSource }}
          />
        </FormField>
      </Example>
      <Example title={`Several values: ${assignees.join(", ") || "none"}`}>
        <FormField label="Assignees" className="w-64">
          <MultiSelect
            values={assignees}
            onValuesChange={setAssignees}
            options={states}
            placeholder="Select"
          />
        </FormField>
      </Example>
      <Example title={`In a form that scrolls, submitted ${submitCount} times`}>
        <Button onClick={() => setIsAdding(true)}>Open the form</Button>
        {isAdding && (
          <Dialog onClose={() => setIsAdding(false)} title="Add Client" width={420} hasUnsavedInput={false}>
            <form
              className="grid h-300 content-start gap-3"
              onSubmit={(event) => {
                event.preventDefault();
                setSubmitCount(submitCount + 1);
              }}
            >
              <FormField label="Business Name">
                <Input />
              </FormField>
              <FormField label="State">
                <Select value={state} onValueChange={setState} options={states} placeholder="Select state" />
              </FormField>
              <FormField label="Source">
                <Select
                  value={source}
                  onValueChange={setSource}
                  options={sources.map(toOption)}
                  placeholder="Select"
                  addNew={{ label: "source", onAdd: addSource }}
                />
              </FormField>
            </form>
          </Dialog>
        )}
      </Example>
      <Example title="No value, an error, disabled">
        <div className="w-64">
          <Select value="" options={states} placeholder="All billing organizations" />
        </div>
        <FormField label="State" error="Choose the state of registration." className="w-64">
          <Select value="" options={states} placeholder="Select" />
        </FormField>
        <FormField label="Status" className="w-64">
          <Select value="Active" options={statuses} disabled />
        </FormField>
      </Example>
    </>
  );
}
