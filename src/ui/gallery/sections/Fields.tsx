import { useState } from "react";
import { Example } from "@/ui/gallery/Example";
import { ComingSoonFields } from "@/ui/kit/fields/ComingSoonFields";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { PasswordInput } from "@/ui/kit/fields/PasswordInput";
import { Textarea } from "@/ui/kit/fields/Textarea";

export function Fields() {
  const [date, setDate] = useState("");
  const [time, setTime] = useState("10:30");
  const [password, setPassword] = useState("Tana-Bana#1108");

  return (
    <>
      <Example title="States of a field">
        <FormField label="First Name" required className="w-64">
          <Input defaultValue="Meera" />
        </FormField>
        <FormField label="Designation" hint="Shown on the letterhead" className="w-64">
          <Input placeholder="e.g. Director, Accountant" />
        </FormField>
        <FormField label="PAN Number" error="A PAN has ten characters." hint="Not shown" className="w-64">
          <Input mono defaultValue="BQTPP4471" />
        </FormField>
        <FormField label="Client code" className="w-64">
          <Input disabled value="CL-0027" mono />
        </FormField>
        <ComingSoonFields>
          <FormField label="Department" className="w-64">
            <Input placeholder="Select department" />
          </FormField>
        </ComingSoonFields>
      </Example>
      <Example title="Types">
        <FormField label="Date" className="w-64">
          <Input type="date" value={date} onChange={(event) => setDate(event.target.value)} />
        </FormField>
        <FormField label="Time" className="w-64">
          <Input type="time" value={time} onChange={(event) => setTime(event.target.value)} />
        </FormField>
        <FormField label="Month" className="w-64">
          <Input type="month" />
        </FormField>
        <FormField label="Number" className="w-64">
          <Input type="number" defaultValue={12} step={1} min={0} />
        </FormField>
        <FormField label="Password" className="w-64">
          <PasswordInput value={password} onChange={setPassword} />
        </FormField>
      </Example>
      <Example title="Text area">
        <FormField label="Remarks" className="w-132">
          <Textarea placeholder="Write a note…" />
        </FormField>
        <FormField label="Disabled remarks" className="w-132">
          <Textarea disabled value="Filed on 12 Apr 2026" rows={2} />
        </FormField>
      </Example>
    </>
  );
}
