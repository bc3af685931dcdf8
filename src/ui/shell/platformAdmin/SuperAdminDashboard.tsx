import { TitleBar } from "@/ui/shell/TitleBar";

export const SuperAdminDashboard = () => <TitleBar showMenuBar={false} />;
