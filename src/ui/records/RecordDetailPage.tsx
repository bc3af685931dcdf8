import type { ComponentProps, ReactNode } from "react";
import { Avatar } from "@/ui/kit/Avatar";
import { Badge } from "@/ui/kit/Badge";
import { cn } from "@/ui/kit/cn";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { useColumnLayout } from "@/ui/kit/tables/useColumnLayout";
import { businessInitials } from "@/ui/kit/text";
import { RecordHistory } from "./RecordHistory";

interface RecordDetailPageProps<T> extends ComponentProps<typeof RecordHistory> {
  /** The title above `details`, which contains `DetailRow`s. */
  detailsTitle: string;
  details: ReactNode;
  /** The title above `records`, which are all of the client's records of this kind. */
  otherRecordsTitle: string;
  records: readonly T[];
  nameHeader: string;
  getName: (record: T) => string;
  columns: TableColumn<T>[];
  onOpen: (record: T) => void;
  /** Shown above the details, such as a warning. */
  notice?: ReactNode;
}

/**
 * The page of a client's license, login or signature certificate. Beside the details and the history, it lists the
 * client's other records of the same kind.
 */
export function RecordDetailPage<T extends { id: string }>({
  detailsTitle,
  details,
  otherRecordsTitle,
  notice,
  entityType,
  id,
  ...others
}: RecordDetailPageProps<T>) {
  return (
    <ScreenBody>
      <div className="grid min-h-80 flex-1 grid-cols-[300px_minmax(0,1fr)_320px] overflow-hidden rounded-card border border-faint bg-card shadow-card max-[1279px]:flex-none max-[1279px]:grid-cols-[260px_minmax(0,1fr)]">
        <Column title={detailsTitle} className="border-faint border-r">
          {notice}
          <dl className="grid grid-cols-1 gap-3 px-4 pb-4">{details}</dl>
        </Column>
        {/* In a narrow window, the column is only as high as its rows, so that its scrollbar is directly below them. */}
        <Column title={otherRecordsTitle} className="max-[1279px]:self-start">
          <OtherRecordsTable currentId={id} {...others} />
        </Column>
        <Column
          title="Activity History"
          className="border-faint border-l max-[1279px]:col-span-2 max-[1279px]:border-t max-[1279px]:border-l-0"
        >
          <RecordHistory entityType={entityType} id={id} />
        </Column>
      </div>
    </ScreenBody>
  );
}

const Column = ({
  title,
  className,
  children,
}: {
  title: string;
  className?: string;
  children: ReactNode;
}) => (
  <section
    aria-label={title}
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll the content
    tabIndex={0}
    className={cn("-outline-offset-2 min-w-0 overflow-auto [container-type:inline-size]", className)}
  >
    <h2 className="sticky left-0 truncate px-4 py-3 font-bold text-heading text-primary">{title}</h2>
    {children}
  </section>
);

type OtherRecordsTableProps<T> = Pick<
  RecordDetailPageProps<T>,
  "records" | "nameHeader" | "getName" | "columns" | "onOpen"
> & { currentId: string };

function OtherRecordsTable<T extends { id: string }>({
  currentId,
  records,
  nameHeader,
  getName,
  columns: otherColumns,
  onOpen,
}: OtherRecordsTableProps<T>) {
  const columns: TableColumn<T>[] = [
    {
      header: nameHeader,
      width: 260,
      grows: true,
      cell: (record) => {
        const name = getName(record);
        const isCurrent = record.id === currentId;
        return (
          <span className="flex items-center gap-2.5">
            <Avatar size={30} initials={businessInitials(name)} />
            {isCurrent ? (
              <>
                <strong className="truncate font-semibold text-primary">{name}</strong>
                <Badge variant="brand" className="bg-card">
                  Viewing
                </Badge>
              </>
            ) : (
              // A click on this button is handled by the row.
              <button type="button" className="truncate font-semibold text-primary">
                {name}
              </button>
            )}
          </span>
        );
      },
    },
    ...otherColumns,
  ];
  const { layouts, minWidth } = useColumnLayout(columns, records);
  return (
    <table className="w-full table-fixed border-separate border-spacing-0" style={{ minWidth: minWidth }}>
      <thead>
        <tr className="h-9.5 text-left text-[11.5px] text-subtle">
          {columns.map(({ header }, index) => (
            <th
              key={header}
              className="truncate border-faint border-y bg-tint px-3.5 font-semibold first:pl-4"
              style={index === columns.length - 1 ? undefined : { width: layouts[index].width }}
            >
              {header}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {records.map((record) => {
          const isCurrent = record.id === currentId;
          return (
            <tr
              key={record.id}
              aria-current={isCurrent || undefined}
              className={isCurrent ? "bg-brand-tint" : "cursor-pointer hover:bg-tint"}
              onClick={isCurrent ? undefined : () => onOpen(record)}
            >
              {columns.map(({ header, cell }) => (
                <td key={header} className="h-12 truncate border-faintest border-b px-3.5 first:pl-4">
                  {cell(record)}
                </td>
              ))}
            </tr>
          );
        })}
      </tbody>
    </table>
  );
}
