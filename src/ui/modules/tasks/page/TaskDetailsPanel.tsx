import { BookOpen } from "lucide-react";
import type { ReactNode } from "react";
import type { Task } from "@/contract/tasks";
import { EmptyState } from "@/ui/kit/EmptyState";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";
import { useTabState } from "@/ui/navigation/useTabState";
import { AuditTrailSection } from "./AuditTrailSection";
import { FilesTab } from "./FilesTab";
import { InfoTab } from "./InfoTab";
import { PasswordTab } from "./PasswordTab";
import { PinnedCommentsTab } from "./PinnedCommentsTab";
import { UdinPanel } from "./UdinPanel";

interface PanelTab {
  id: string;
  label: string;
  content: (task: Task) => ReactNode;
}

const TABS: PanelTab[] = [
  { id: "info", label: "Info", content: (task) => <InfoTab task={task} /> },
  {
    id: "sop",
    label: "SOP",
    content: () => <EmptyState icon={BookOpen} hue="purple" title="SOP — coming soon" />,
  },
  { id: "pins", label: "Pins", content: ({ id }) => <PinnedCommentsTab taskId={id} /> },
  { id: "udin", label: "UDIN", content: (task) => <UdinPanel task={task} /> },
  { id: "files", label: "Files", content: ({ id }) => <FilesTab taskId={id} /> },
  { id: "password", label: "Password", content: ({ clientId }) => <PasswordTab clientId={clientId} /> },
  { id: "activity", label: "Activity", content: ({ id }) => <AuditTrailSection taskId={id} /> },
];

/** The right panel of the task's page, with its details, files and passwords. */
export function TaskDetailsPanel({ task }: { task: Task }) {
  const [selectedId, setSelectedId] = useTabState("rightTab", "info");
  const activeTab = TABS.find(({ id }) => id === selectedId) ?? TABS[0];
  return (
    <aside aria-label="Details" className="flex min-h-0 flex-col bg-card">
      <SegmentedTabs
        aria-label="Details"
        variant="panel"
        items={TABS}
        value={activeTab.id}
        onValueChange={setSelectedId}
      />
      <div key={activeTab.id} className="min-h-0 flex-1 overflow-y-auto p-4">
        {activeTab.content(task)}
      </div>
    </aside>
  );
}
