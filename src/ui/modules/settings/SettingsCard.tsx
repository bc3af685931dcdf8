import type { ComponentProps } from "react";
import { hueFor } from "@/ui/kit/hues";
import { SectionCard } from "@/ui/kit/SectionCard";

/** A card for `SettingsRow`s or a form. Its width is limited, so that the buttons of a row aren't far from its name. */
export const SettingsCard = ({
  title,
  hue = hueFor(title),
  children,
  ...card
}: Omit<ComponentProps<typeof SectionCard>, "className">) => (
  <SectionCard {...card} title={title} hue={hue} className="max-w-220 shrink-0">
    {children && <div className="border-faint border-t">{children}</div>}
  </SectionCard>
);
