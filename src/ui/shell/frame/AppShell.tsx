import { useAuthStore } from "@/ui/data/authStore";
import { Button } from "@/ui/kit/Button";
import { TitleBar } from "@/ui/shell/TitleBar";

export function AppShell() {
  const logout = useAuthStore((store) => store.logout);
  return (
    <div className="flex h-full flex-col">
      <TitleBar />
      <main className="grid flex-1 place-items-center">
        <Button onClick={logout}>Sign out</Button>
      </main>
    </div>
  );
}
