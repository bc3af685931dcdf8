import { Fragment } from "react";
import type { SecretarialRegister } from "@/contract/constants/secretarialRecords";
import { SECRETARIAL_TABS } from "@/rules/secretarial/catalogue";
import type { RulesContext } from "@/rules/secretarial/common/model";
import { cn } from "@/ui/kit/cn";

interface NavButtonProps {
  label: string;
  isCurrent: boolean;
  count?: number;
  isFlagged?: boolean;
  onClick: () => void;
}

const NavButton = ({ label, isCurrent, count = 0, isFlagged, onClick }: NavButtonProps) => (
  <button
    type="button"
    aria-current={isCurrent ? "page" : undefined}
    className={cn(
      "flex h-7 w-full items-center justify-between gap-2 rounded-control px-2 text-left -outline-offset-2",
      isCurrent ? "bg-brand-tint font-semibold text-brand" : "text-muted hover:bg-search hover:text-primary",
    )}
    onClick={onClick}
  >
    <span className="truncate">{label}</span>
    {isFlagged ? (
      <span
        role="img"
        title="Needs attention"
        aria-label="Needs attention"
        className="size-2 shrink-0 rounded-full bg-red"
      />
    ) : (
      count > 0 && (
        <span className={cn("font-mono font-normal text-tiny", isCurrent ? "text-brand" : "text-faint")}>
          {count}
        </span>
      )
    )}
  </button>
);

interface RegisterNavProps {
  /** "dash" for the overview, or the key of a tab. */
  view: string;
  /** Undefined while the registers are loading. */
  ctx?: RulesContext;
  /** The keys of the tabs that need attention. Undefined until they are calculated. */
  flags?: ReadonlySet<string>;
  onSelectView: (view: string) => void;
}

/** The navigation between the pages of a company's registers. */
export const RegisterNav = ({ view, ctx, flags, onSelectView }: RegisterNavProps) => (
  <nav
    aria-label="Registers"
    className="overflow-y-auto border-faint border-r pt-2 pr-2 pb-4 pl-3 [scrollbar-width:none] narrow:pl-2"
  >
    <NavButton label="Overview" isCurrent={view === "dash"} onClick={() => onSelectView("dash")} />
    {SECRETARIAL_TABS.map(({ key, group, short }, index) => (
      <Fragment key={key}>
        {group !== SECRETARIAL_TABS[index - 1]?.group && (
          <h2 className="px-2 pt-2.5 pb-0.5 font-semibold text-faint text-micro uppercase tracking-[0.06em]">
            {group}
          </h2>
        )}
        <NavButton
          label={short}
          isCurrent={view === key}
          count={ctx?.all(key as SecretarialRegister).length}
          isFlagged={flags?.has(key)}
          onClick={() => onSelectView(key)}
        />
      </Fragment>
    ))}
  </nav>
);
