import type { ReactNode } from "react";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { IconTile } from "@/ui/kit/IconTile";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { openModule } from "@/ui/navigation/shellStore";
import { useBack } from "@/ui/navigation/useBack";
import { goBackFromForm } from "@/ui/records/goBackFromForm";
import { ChipButton } from "./ChipButton";
import { useHeading } from "./pages";

interface SettingsFrameProps {
  page: string;
  children: ReactNode;
}

/** A page of the settings under its heading. */
export function SettingsFrame({ page, children }: SettingsFrameProps) {
  const { title, icon, hue, description } = useHeading(page);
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
