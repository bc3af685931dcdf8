import { TitleBar } from "@/ui/shell/TitleBar";

export const RegisterOrganizationScreen = (_: { onLogin: () => void }) => <TitleBar showMenuBar={false} />;
