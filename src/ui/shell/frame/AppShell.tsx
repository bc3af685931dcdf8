import { useAuthStore } from "@/ui/data/authStore";
import { Button } from "@/ui/kit/Button";
import { TitleBar } from "@/ui/shell/TitleBar";
import { PageHeader } from "./PageHeader";
import { SidebarNav } from "./SidebarNav";
import { ViewRouter } from "./ViewRouter";

/** The workspace of a signed-in member: one screen within the frame that leads to all others. */
export function AppShell() {
  const logout = useAuthStore((store) => store.logout);
  return (
    <div className="flex h-full flex-col">
      <TitleBar />
      <div className="flex min-h-0 flex-1">
        <SidebarNav />
        <div className="flex min-w-0 flex-1 flex-col">
          <div className="flex h-16 shrink-0 items-center justify-end border-faint border-b bg-card px-5">
            <Button onClick={logout}>Sign out</Button>
          </div>
          <main className="flex min-h-0 flex-1 flex-col">
            <PageHeader />
            <ViewRouter />
          </main>
        </div>
      </div>
    </div>
  );
}
