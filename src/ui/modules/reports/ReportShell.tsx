import { ChartColumn } from "lucide-react";
import type { ReactNode } from "react";
import { Badge } from "@/ui/kit/Badge";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { type HueName, hueFor } from "@/ui/kit/hues";
import { IconTile } from "@/ui/kit/IconTile";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { useBack } from "@/ui/navigation/useBack";

interface ReportShellProps {
  /** "Tasks — By Client" is the report "By Client" of the group "Tasks". */
  title: string;
  subtitle?: string;
  hue?: HueName;
  /** The report's filters and its export button. */
  actions?: ReactNode;
  children: ReactNode;
}

/** The header and layout of a report's screen. */
export function ReportShell({ title, subtitle, hue, actions, children }: ReportShellProps) {
  const { goBack, label } = useBack();
  const [first, second] = title.split(" — ");
  const group = second === undefined ? undefined : first;
  return (
    <>
      <DetailHeader
        title={second ?? first}
        subtitle={subtitle}
        leading={
          <span className="mt-1">
            <IconTile icon={ChartColumn} hue={hue ?? hueFor(first)} size={48} />
          </span>
        }
        chips={
          <>
            <Badge variant="purple">Report</Badge>
            {group && <Badge variant="blue">{group}</Badge>}
          </>
        }
        onBack={goBack}
        backLabel={label}
        actions={actions}
      />
      <ScreenBody>{children}</ScreenBody>
    </>
  );
}
