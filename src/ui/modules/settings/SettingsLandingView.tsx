import type { ReactNode } from "react";
import { cn } from "@/ui/kit/cn";
import { HUE_CYCLE, HUES, type HueName } from "@/ui/kit/hues";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { useShellStore } from "@/ui/navigation/shellStore";
import { BillingOrgList } from "./billing/BillingOrgList";
import { SETTINGS_GROUPS, SETTINGS_PAGES, type SettingsPageId } from "./settingsPages";

/** The start page of the settings, with the billing organisations and links to all settings pages. */
export const SettingsLandingView = () => (
  <ScreenBody>
    <p className="text-subtle">Manage your account settings & preferences</p>
    <div className="grid shrink-0 grid-cols-[repeat(auto-fill,minmax(max(220px,calc((100%-36px)/4)),1fr))] gap-3">
      <GroupCard title="Billing Organizations" hue="green">
        <BillingOrgList />
      </GroupCard>
      {SETTINGS_GROUPS.map(({ label, pages }, index) => (
        <GroupCard key={label} title={label} hue={HUE_CYCLE[index % HUE_CYCLE.length]}>
          <ul>
            {pages.map((page) => (
              <PageLink key={page} page={page} />
            ))}
          </ul>
        </GroupCard>
      ))}
    </div>
  </ScreenBody>
);

function PageLink({ page }: { page: SettingsPageId }) {
  const { label } = SETTINGS_PAGES[page];
  const openView = useShellStore((state) => state.openView);
  return (
    <li>
      <button
        type="button"
        onClick={() => openView({ kind: "settingsDetail", page }, label)}
        className="w-full rounded-control px-2 py-1.5 text-left font-medium text-brand hover:bg-tint hover:underline"
      >
        {label}
      </button>
    </li>
  );
}

interface GroupCardProps {
  title: string;
  hue: HueName;
  children: ReactNode;
}

const GroupCard = ({ title, hue, children }: GroupCardProps) => (
  <section className="rounded-card border border-faint bg-card px-2 pt-3 pb-2 shadow-card">
    <h2 className="mb-1 flex items-center gap-2 px-2 font-bold text-heading text-primary">
      <span className={cn("h-4 w-1 rounded-full", HUES[hue].solid)} />
      {title}
    </h2>
    {children}
  </section>
);
