import type { ReactNode } from "react";
import { cn } from "@/ui/kit/cn";

const COLUMNS = {
  2: "grid-cols-2",
  // Changes to two columns if three would be too narrow.
  3: "grid-cols-[repeat(auto-fill,minmax(max(168px,calc((100%-32px)/3)),1fr))]",
  4: "grid-cols-4",
  5: "grid-cols-[repeat(auto-fill,minmax(max(168px,calc((100%-64px)/5)),1fr))]",
};

interface FieldGridProps {
  columns?: keyof typeof COLUMNS;
  children: ReactNode;
}

/** Places form fields side by side. Fields stay aligned when one of them shows an error message. */
export const FieldGrid = ({ columns = 2, children }: FieldGridProps) => (
  <div className={cn("grid items-start gap-x-4 gap-y-3", COLUMNS[columns])}>{children}</div>
);

interface FormSectionProps extends FieldGridProps {
  title: string;
  /** Shown beside the title. */
  headerContent?: ReactNode;
}

/** A titled group of form fields on a page. */
export const FormSection = ({ title, headerContent, ...fields }: FormSectionProps) => (
  <section className="max-w-280 shrink-0 rounded-card border border-faint bg-card px-5 pt-4 pb-5 shadow-card">
    <div className="mb-3 flex items-center gap-2.5">
      <h2 className="font-bold text-heading text-primary">{title}</h2>
      {headerContent}
    </div>
    <FieldGrid {...fields} />
  </section>
);

/** A titled group of form fields in a dialog. */
export const DialogSection = ({ title, headerContent, ...fields }: FormSectionProps) => (
  <section className="not-last:mb-4">
    <div className="mb-2 flex min-h-6 items-center gap-2.5 rounded-control bg-header px-3">
      <h3 className="font-semibold text-secondary text-small">{title}</h3>
      {headerContent}
    </div>
    <FieldGrid {...fields} />
  </section>
);
