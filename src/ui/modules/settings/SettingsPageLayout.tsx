import type { ReactNode } from "react";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { IconTile } from "@/ui/kit/IconTile";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { openModule } from "@/ui/navigation/shellStore";
import { useBack } from "@/ui/navigation/useBack";
import { goBackFromForm } from "@/ui/records/goBackFromForm";
import { ChipButton } from "./ChipButton";
import { useSettingsPageHeading } from "./settingsPages";

interface SettingsPageLayoutProps {
  page: string;
  children: ReactNode;
}

/** The header and the scrollable content of a settings page. */
export function SettingsPageLayout({ page, children }: SettingsPageLayoutProps) {
  const { title, icon, hue, description } = useSettingsPageHeading(page);
  const { label } = useBack();
  return (
    <>
      <DetailHeader
        title={title}
        subtitle={description}
        chips={<ChipButton onClick={() => openModule("settings")}>Settings</ChipButton>}
        leading={<IconTile icon={icon} hue={hue} size={48} />}
        onBack={goBackFromForm}
        backLabel={label}
      />
      <ScreenBody>{children}</ScreenBody>
    </>
  );
}
