import { cn } from "@/ui/kit/cn";
import { Icon } from "@/ui/kit/Icon";
import { TASK_SECTIONS } from "./taskSections";

interface SectionNavProps {
  taskId: string;
  budgetMinutes: number;
  /** The id of the section that is shown. */
  value: string;
  onChange: (section: (typeof TASK_SECTIONS)[number]) => void;
}

export function SectionNav({ value, onChange }: SectionNavProps) {
  return (
    <nav aria-label="Sections" className="overflow-y-auto p-3 max-[1200px]:p-2">
      {TASK_SECTIONS.map((section) => (
        <button
          key={section.id}
          type="button"
          title={section.label}
          aria-current={section.id === value || undefined}
          onClick={() => onChange(section)}
          className={cn(
            "relative flex min-h-9 w-full items-center gap-2.5 rounded-control px-2.5 py-1.5 text-left max-[1200px]:justify-center",
            section.id === value ? "bg-brand-tint font-semibold text-brand" : "text-muted hover:bg-search",
          )}
        >
          <Icon icon={section.icon} />
          <span className="max-[1200px]:sr-only">{section.label}</span>
        </button>
      ))}
    </nav>
  );
}
