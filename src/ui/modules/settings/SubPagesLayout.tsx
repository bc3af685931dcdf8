import type { ReactNode } from "react";
import { cn } from "@/ui/kit/cn";
import { HUES, hueFor } from "@/ui/kit/hues";

interface SubPagesLayoutProps<Id extends string> {
  groups: readonly { heading: string; pages: readonly { id: Id; label: string }[] }[];
  selected: Id;
  onSelect: (id: Id) => void;
  /** The content of the selected page. */
  children: ReactNode;
}

/** The layout of a settings page that consists of several pages. Users select one from the list at the left. */
export const SubPagesLayout = <Id extends string>({
  groups,
  selected,
  onSelect,
  children,
}: SubPagesLayoutProps<Id>) => (
  <div className="flex min-h-0 flex-1 gap-3">
    <nav
      aria-label="Lists"
      className="max-h-fit w-62 shrink-0 overflow-y-auto rounded-card border border-faint bg-card p-2 shadow-card narrow:w-54"
    >
      {groups.map(({ heading, pages }) => (
        <section key={heading} aria-label={heading} className="not-last:mb-2">
          <h2 className="px-2.5 py-1.5 font-bold text-primary">{heading}</h2>
          {pages.map(({ id, label }) => (
            <button
              key={id}
              type="button"
              aria-current={id === selected ? "page" : undefined}
              onClick={() => onSelect(id)}
              className={cn(
                "flex h-8 w-full items-center gap-2.5 rounded-control px-2.5 text-left -outline-offset-2",
                id === selected ? "bg-brand-tint font-semibold text-brand" : "text-secondary hover:bg-header",
              )}
            >
              <span className={cn("size-2 shrink-0 rounded-full", HUES[hueFor(id)].solid)} />
              <span className="truncate">{label}</span>
            </button>
          ))}
        </section>
      ))}
    </nav>
    {/* The key resets the scroll position when the user selects another page. */}
    <div key={selected} className="flex min-w-0 flex-1 flex-col gap-2 overflow-y-auto pb-1">
      {children}
    </div>
  </div>
);
