import { Building2, List, LogOut, ShieldCheck } from "lucide-react";
import { useState } from "react";
import type { TenantApprovalStatus } from "@/contract/constants/auth";
import type { PlatformTenantSummary } from "@/contract/platformAdmin";
import { refreshByKey } from "@/ui/data/api/refresh";
import { useAuthStore } from "@/ui/data/authStore";
import { platformAdminHttpSource, usePlatformTenants } from "@/ui/data/platformAdmin";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { IconTile } from "@/ui/kit/IconTile";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { showErrorToast, type Toast, useToastStore } from "@/ui/kit/overlays/toastStore";
import { SectionCard } from "@/ui/kit/SectionCard";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { QueryErrorState } from "@/ui/records/QueryErrorState";
import { TitleBar } from "@/ui/shell/TitleBar";
import { firmColumns } from "./firmColumns";

const TABS: { id: TenantApprovalStatus | "all"; label: string }[] = [
  { id: "pending_approval", label: "Pending" },
  { id: "active", label: "Approved" },
  { id: "rejected", label: "Rejected" },
  { id: "all", label: "All" },
];

/** Waits until a decision about a firm is saved, shows the result in a toast, and reloads the firms. */
async function saveDecision(
  decision: Promise<unknown>,
  successToast: Pick<Toast, "title" | "body">,
  errorTitle: string,
): Promise<void> {
  try {
    await decision;
    useToastStore.getState().push({ ...successToast, tone: "success" });
  } catch (error) {
    showErrorToast(errorTitle, error, "Please try again in a moment.");
  }
  // Also after a failure, because another administrator may have decided first.
  refreshByKey(["platformAdmin"]);
}

/** The only screen of platform administrators, who don't belong to a firm. */
export function SuperAdminDashboard() {
  const logout = useAuthStore((store) => store.logout);
  const [tab, setTab] = useState(TABS[0].id);
  const { data, error, refetch } = usePlatformTenants(tab === "all" ? {} : { status: tab });
  const [firmToDelete, setFirmToDelete] = useState<PlatformTenantSummary>();

  const columns = firmColumns({
    approve: ({ id }) =>
      saveDecision(
        platformAdminHttpSource.approveTenant(id),
        { title: "Firm approved" },
        "Could not approve",
      ),
    reject: ({ id }) =>
      saveDecision(platformAdminHttpSource.rejectTenant(id), { title: "Firm rejected" }, "Could not reject"),
    remove: setFirmToDelete,
  });

  return (
    <div className="flex h-full flex-col">
      <TitleBar showMenuBar={false} />
      <header className="shrink-0 border-faint border-b bg-tint px-5 pt-5 narrow:px-4 short:pt-3">
        <div className="flex items-center gap-4">
          <IconTile icon={ShieldCheck} hue="purple" size={48} />
          <div>
            <h1 className="font-bold text-page text-primary tracking-[-0.02em]">Super Admin</h1>
            <p className="text-subtle">Review and approve new firm registrations.</p>
          </div>
          <Button className="ml-auto" onClick={logout}>
            <Icon icon={LogOut} size={14} />
            Log out
          </Button>
        </div>
        <div className="mt-2">
          <SegmentedTabs
            aria-label="Status"
            items={TABS}
            value={tab}
            onValueChange={(id) => setTab(id as typeof tab)}
            scrollable={false}
          />
        </div>
      </header>
      {/* When the last firm disappears with its focused button, the focus moves here. This requires a `tabIndex`. */}
      <main tabIndex={-1} className="min-h-0 flex-1 overflow-y-auto p-5 -outline-offset-2 narrow:p-4">
        <SectionCard
          icon={Building2}
          title={data ? `Firms (${data.items.length})` : "Firms"}
          subtitle="Firms that signed up for Kavlo"
        >
          {data && data.items.length > 0 && (
            <DataTable key={tab} hidesUnneededPager columns={columns} data={data.items} />
          )}
          {data?.items.length === 0 && <EmptyState icon={List} hue="blue" title="No firms in this status" />}
          {!data && error && <QueryErrorState noun="firms" error={error} onRetry={refetch} />}
          {!data && !error && <p className="px-4 py-8 text-center text-subtle">Loading…</p>}
        </SectionCard>
      </main>
      {firmToDelete && (
        <ConfirmDialog
          onClose={() => setFirmToDelete(undefined)}
          title="Delete this firm?"
          description={`This permanently removes "${firmToDelete.firmName}" from the list and frees its owner's email up to register again. This can't be undone.`}
          confirmLabel="Delete"
          tone="danger"
          onConfirm={() =>
            saveDecision(
              platformAdminHttpSource.deleteTenant(firmToDelete.id),
              { title: "Firm deleted", body: "That email can now register again." },
              "Could not delete",
            )
          }
        />
      )}
    </div>
  );
}
