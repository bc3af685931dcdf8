import { ArrowLeft } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "./cn";
import { DetailMeta, type DetailMetaProps } from "./DetailMeta";
import { RoundButton } from "./RoundButton";
import { SingleLineName } from "./SingleLineName";

interface DetailHeaderProps {
  title: string;
  /** Shown above the title, such as the record's code and status. */
  chips?: ReactNode;
  /** Shown before the title: an avatar or an icon. */
  leading?: ReactNode;
  subtitle?: ReactNode;
  meta?: DetailMetaProps[];
  actions?: ReactNode;
  onBack?: () => void;
  /** The title of the screen that Back leads to. */
  backLabel?: string;
  /** Shown at the bottom of the header: usually tabs. */
  children?: ReactNode;
}

export function DetailHeader({
  title,
  chips,
  leading,
  subtitle,
  meta,
  actions,
  onBack,
  backLabel,
  children,
}: DetailHeaderProps) {
  const facts = meta && meta.length > 0 && (
    <div className="mt-2 flex flex-wrap gap-x-7 gap-y-2 short:mt-1 short:gap-x-5 short:gap-y-1">
      {meta.map((item) => (
        <DetailMeta key={item.label} {...item} />
      ))}
    </div>
  );
  const back = backLabel ? `Back to ${backLabel}` : "Back";
  return (
    <header
      className={cn(
        "shrink-0 border-faint border-b bg-tint px-5 pt-2 narrow:px-4 short:pt-1",
        !children && "pb-4 short:pb-2",
      )}
    >
      <div className="flex flex-wrap items-start gap-4">
        {onBack && (
          <RoundButton
            data-back
            icon={ArrowLeft}
            size={34}
            title={back}
            aria-label={back}
            className={leading || chips ? "mt-[11px]" : undefined}
            onClick={() => onBack()}
          />
        )}
        {leading}
        <div className="min-w-0 flex-[1_1_340px]">
          {chips && <div className="flex flex-wrap gap-1.5 *:max-w-full *:overflow-hidden">{chips}</div>}
          <h1 className="mt-0.5 truncate font-bold text-page text-primary tracking-[-0.02em] short:text-[20px] short:leading-7">
            <SingleLineName name={title} />
          </h1>
          {subtitle && <div className="text-subtle">{subtitle}</div>}
          {leading && facts}
        </div>
        {actions && <div className="ml-auto flex flex-wrap items-center justify-end gap-2">{actions}</div>}
      </div>
      {/* With `leading`, `meta` is shown below the title. Otherwise it has the full width of the header. */}
      {!leading && facts && <div className={cn("pt-2 short:pt-1", onBack && "pl-12.5")}>{facts}</div>}
      {children && <div className="mt-2">{children}</div>}
    </header>
  );
}
