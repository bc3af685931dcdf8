import { QueryClientProvider } from "@tanstack/react-query";
import { useState } from "react";
import { WILDCARD } from "@/contract/constants/permissions";
import { queryClient } from "@/ui/data/api/queryClient";
import { useAuthStore } from "@/ui/data/authStore";
import { Example } from "@/ui/gallery/Example";
import { Button } from "@/ui/kit/Button";
import { ClientPicker } from "@/ui/records/ClientPicker";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { ImportDialog } from "@/ui/records/ImportDialog";
import { PicklistField } from "@/ui/records/PicklistField";
import { useRecordForm } from "@/ui/records/useRecordForm";

const clients = ["Aarohan Textiles Private Limited", "Bhandari Foods", "Girnar Exports LLP"].map(
  (businessName, index) => ({
    id: `client-${index}`,
    businessName,
    clientCode: `CL-000${index + 1}`,
    createdAt: "2026-08-10T04:00:00.000Z",
  }),
);

// The gallery runs without the main process and the server. These functions replace them.
const storedSettings: Record<string, unknown> = {};
async function rpc(operation: string, input: unknown) {
  if (operation === "clients.list")
    return { ok: true, data: { items: clients, cursor: null, hasMore: false } };
  const { key, value } = input as { key?: string; value?: unknown };
  if (key) storedSettings[key] = value;
  return { ok: true, data: storedSettings };
}
const pickAndParseSpreadsheet = async () => ({
  fileName: "Designations.xlsx",
  headers: ["Name", "Grade", "Remarks"],
  rows: [{ Name: "Partner" }, { Name: "" }, { Name: "Associate" }],
  rowNumbers: [2, 3, 4],
});
// Only users with the right to change the firm's settings can add values to its lists.
useAuthStore.setState({ perms: [WILDCARD] });
window.api = { ...window.api, rpc: rpc as typeof window.api.rpc, pickAndParseSpreadsheet };

/** Components that load the firm's records or add new ones. */
export function Records() {
  const [clientId, setClientId] = useState("");
  const [isImporting, setIsImporting] = useState(false);
  return (
    <QueryClientProvider client={queryClient}>
      <Example title="The client of a new record">
        <div className="w-120">
          <ClientPicker
            client={clients.find(({ id }) => id === clientId)}
            onChoose={setClientId}
            isFixed={false}
            placeholder="Search by name or code"
          />
        </div>
      </Example>
      <DesignationField />
      <Example title="Import of a spreadsheet with an invalid row">
        <Button onClick={() => setIsImporting(true)}>Import designations</Button>
        {isImporting && (
          <ImportDialog
            noun="designations"
            subtitle="From a spreadsheet"
            prompt="Choose an Excel (.xlsx) or CSV file."
            columns={[{ heading: "Name", isRequired: true }, { heading: "Grade" }]}
            mapRow={({ Name }, rowNumber) =>
              Name ? { rowNumber, input: Name } : { rowNumber, error: "The name is missing." }
            }
            maxRowsPerRequest={100}
            importRows={async (rows) => ({ created: rows.length, failed: [] })}
            onClose={() => setIsImporting(false)}
          />
        )}
      </Example>
    </QueryClientProvider>
  );
}

const contactFields = fieldsFor<"clientContacts.create">()({ designation: "" });

function DesignationField() {
  const form = useRecordForm(contactFields);
  return (
    <Example title={`A value from one of the firm's lists: ${JSON.stringify(form.filledValues())}`}>
      <PicklistField
        form={form}
        className="w-60"
        name="designation"
        label="Designation"
        list="designations"
        noun="designation"
      />
    </Example>
  );
}
