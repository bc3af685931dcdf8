import { ChevronDown, Copy, Pencil, Trash2 } from "lucide-react";
import { useState } from "react";
import { Example } from "@/ui/gallery/Example";
import { Button } from "@/ui/kit/Button";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { FilterPills } from "@/ui/kit/fields/FilterPills";
import { PillRadioGroup } from "@/ui/kit/fields/PillRadioGroup";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { ToggleSwitch } from "@/ui/kit/fields/ToggleSwitch";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { ModuleTabs } from "@/ui/kit/ModuleTabs";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from "@/ui/kit/overlays/DropdownMenu";
import { MoreMenu } from "@/ui/kit/overlays/MoreMenu";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";

const clientTabs = [
  "Master",
  "Contacts",
  "Assignee",
  "Client Agreements",
  "Tasks",
  "Ledger",
  "Recurring",
  "Compliance",
  "Notes",
  "Passwords",
  "Digital Signatures",
  "Group Companies",
  "Document",
  "Documents",
  "Services",
].map((label) => ({ id: label, label }));

const cadences = [
  { id: "all", label: "All" },
  { id: "monthly", label: "Monthly", count: 12 },
  { id: "quarterly", label: "Quarterly", count: 0 },
  { id: "yearly", label: "Yearly", disabled: true },
];

export function Controls() {
  const [tab, setTab] = useState("Master");
  const [cadence, setCadence] = useState("all");
  const [query, setQuery] = useState("");
  const [payer, setPayer] = useState<"Employee" | "Firm">("Employee");
  const [area, setArea] = useState("All");
  const [isOn, setIsOn] = useState(true);
  const [chosen, setChosen] = useState("nothing");

  return (
    <>
      <Example title={`Menus; chosen: ${chosen}`}>
        <DropdownMenu>
          <DropdownMenuTrigger>
            <Button variant="tinted">
              + Add
              <Icon icon={ChevronDown} size={14} />
            </Button>
          </DropdownMenuTrigger>
          <DropdownMenuContent align="start">
            <DropdownMenuItem onSelect={() => setChosen("Task")}>Task</DropdownMenuItem>
            <DropdownMenuItem onSelect={() => setChosen("Invoice")}>Invoice</DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
        <MoreMenu label="More actions">
          <DropdownMenuLabel>Client</DropdownMenuLabel>
          <DropdownMenuItem icon={Pencil} onSelect={() => setChosen("Edit")}>
            Edit
          </DropdownMenuItem>
          <DropdownMenuItem icon={Copy} shortcut="Ctrl D" disabled>
            Duplicate
          </DropdownMenuItem>
          <DropdownMenuItem shortcut="Ctrl Q" onSelect={() => setChosen("Quit")}>
            A label that is too long for its menu and ends in an ellipsis
          </DropdownMenuItem>
          <DropdownMenuSeparator />
          <DropdownMenuItem icon={Trash2} danger onSelect={() => setChosen("Delete")}>
            Delete
          </DropdownMenuItem>
        </MoreMenu>
        <IconButton icon={Trash2} color="danger" title="Delete" onClick={() => setChosen("Delete")} />
      </Example>
      <Example title="Tabs under a header">
        <div className="w-full">
          <DetailHeader title="Aarohan Textiles Private Limited">
            <SegmentedTabs items={clientTabs} value={tab} onValueChange={setTab} aria-label="Client" />
          </DetailHeader>
        </div>
        <div className="w-120">
          <SegmentedTabs
            items={clientTabs}
            value={tab}
            onValueChange={setTab}
            variant="panel"
            aria-label="Client, narrow"
          />
        </div>
      </Example>
      <Example title="Tabs of a module">
        <div className="w-full">
          <ModuleTabs
            items={clientTabs.slice(0, 4)}
            value={tab}
            onValueChange={setTab}
            aria-label="Client, as a module"
          />
        </div>
      </Example>
      <Example title="Tabs as pills, with counts and a disabled one">
        <SegmentedTabs
          items={cadences}
          value={cadence}
          onValueChange={setCadence}
          variant="pill"
          scrollable={false}
          aria-label="Cadence"
        />
        <SegmentedTabs
          items={cadences}
          value={cadence}
          onValueChange={setCadence}
          aria-label="Cadence, underlined"
        />
      </Example>
      <Example title="Search">
        <SearchField value={query} onChange={setQuery} placeholder="Search clients…" />
        <SearchField value="" onChange={setQuery} width={220} />
      </Example>
      <Example title="Radio buttons, with and without a choice">
        <PillRadioGroup
          aria-label="Paid by"
          options={["Employee", "Firm"]}
          value={payer}
          onValueChange={setPayer}
        />
        <PillRadioGroup
          aria-label="Filed"
          options={["Filed", "Not Filed"]}
          value={undefined}
          onValueChange={() => {}}
        />
      </Example>
      <Example title="Filter buttons">
        <FilterPills
          aria-label="Area of work"
          options={optionsFromNames(["All", "GST", "Audit"])}
          value={area}
          onValueChange={setArea}
        />
      </Example>
      <Example title="Switches">
        {(["md", "sm"] as const).map((size) =>
          [isOn, !isOn].map((checked) =>
            [false, true].map((disabled) => (
              <ToggleSwitch
                key={`${size} ${checked} ${disabled}`}
                size={size}
                checked={checked}
                onCheckedChange={() => setIsOn(!isOn)}
                disabled={disabled}
                aria-label="Client Portal Access"
              />
            )),
          ),
        )}
      </Example>
    </>
  );
}
