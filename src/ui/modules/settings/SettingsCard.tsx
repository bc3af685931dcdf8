import type { ComponentProps } from "react";
import { hueFor } from "@/ui/kit/hues";
import { SectionCard } from "@/ui/kit/SectionCard";

/** Holds `SettingsRow`s. It is no wider than the eye finds its way from a name to its buttons. */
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
