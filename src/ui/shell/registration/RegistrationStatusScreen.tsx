import { TitleBar } from "@/ui/shell/TitleBar";

export const RegistrationStatusScreen = () => <TitleBar showMenuBar={false} />;
