import { TitleBar } from "@/ui/shell/TitleBar";

export const LoginScreen = (_: { onCreateOrganization: () => void }) => <TitleBar showMenuBar={false} />;
