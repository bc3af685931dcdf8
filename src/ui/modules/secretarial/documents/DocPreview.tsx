import { memo } from "react";
import type { ImageBox } from "@/contract/secretarialLetterheads";
import { inr } from "@/rules/secretarial/common/textAndNumbers";
import {
  type DocBlock,
  type ParagraphBlock,
  type Run,
  type TableBlock,
  upper,
} from "@/rules/secretarial/documents/blocks";
import { fitColumns } from "@/rules/secretarial/documents/fitColumns";
import { distanceToText, PAGE_MM } from "@/rules/secretarial/documents/letterheadGeometry";
import type { ResolvedLetterhead } from "@/rules/secretarial/documents/letterheads";
import { cn } from "@/ui/kit/cn";

interface DocPreviewProps {
  /** The letterhead. */
  lh: ResolvedLetterhead;
  blocks?: readonly DocBlock[];
  className?: string;
}

/** A preview of the printed document, on a single page of any length. */
export const DocPreview = ({ lh, blocks = [], className }: DocPreviewProps) => (
  <div
    className={cn(
      "flex flex-col rounded-[2px] border border-subtle bg-card px-8 py-7 font-paper text-primary leading-[1.2] shadow-raised",
      className,
    )}
  >
    <LetterheadHeader lh={lh} />
    {blocks.map((block, index) =>
      block.kind === "table" ? (
        // biome-ignore lint/suspicious/noArrayIndexKey: blocks have no id
        <TablePreview key={index} {...block} />
      ) : (
        // biome-ignore lint/suspicious/noArrayIndexKey: blocks have no id
        <Paragraph key={index} {...block} />
      ),
    )}
    <LetterheadFooter lh={lh} />
  </div>
);

function LetterheadHeader({ lh }: { lh: ResolvedLetterhead }) {
  const { name, former, lines, layout = "center", headerImage, headerBox } = lh;
  if (headerImage && headerBox) return <PlacedImage src={headerImage} box={headerBox} edge="top" />;
  if (headerImage) return <img src={headerImage} alt={name} className="mb-4 w-full" />;
  // A long name gets a smaller font size, so that it fits on one line.
  const fontSize = `min(17px, ${100 / (0.68 * Math.max(name.trim().length, 1))}cqw)`;
  return (
    <header
      className={cn(
        "@container mb-4 border-current border-b pb-2 text-tiny leading-[1.2]",
        layout !== "left" && "text-center",
      )}
    >
      <p className="whitespace-nowrap font-bold" style={{ fontSize }}>
        {upper(name)}
      </p>
      {former && <p className="italic">(Formerly known as {former})</p>}
      {layout !== "footer" &&
        lines.map((line) => (
          <p key={line} className="whitespace-pre-wrap">
            {line}
          </p>
        ))}
    </header>
  );
}

function LetterheadFooter({ lh }: { lh: ResolvedLetterhead }) {
  const { lines, layout, footerImage, footerBox } = lh;
  if (footerImage && footerBox) return <PlacedImage src={footerImage} box={footerBox} edge="bottom" />;
  if (footerImage) return <img src={footerImage} alt="" className="mt-auto w-full pt-8" />;
  if (layout !== "footer" || !lines.length) return null;
  return (
    <footer className="mt-auto pt-8 text-center text-[10px]">
      <div className="border-current border-t pt-1">
        {lines.map((line) => (
          <p key={line} className="whitespace-pre-wrap">
            {line}
          </p>
        ))}
      </div>
    </footer>
  );
}

interface PlacedImageProps {
  src: string;
  box: ImageBox;
  edge: "top" | "bottom";
}

/** An image at its position on the page, in proportion to the preview's width. */
function PlacedImage({ src, box, edge }: PlacedImageProps) {
  const { x, y, w, h } = box;
  const height = distanceToText(box);
  const percentOfHeight = (mm: number) => `${(mm / height) * 100}%`;
  const percentOfWidth = (mm: number) => `${(mm / PAGE_MM.width) * 100}%`;
  return (
    <div
      className={cn("relative -mx-8 shrink-0", edge === "top" ? "-mt-7 mb-2" : "-mb-7 mt-auto")}
      style={{ aspectRatio: `${PAGE_MM.width} / ${height}` }}
    >
      <img
        src={src}
        alt=""
        className="absolute object-contain"
        style={{
          left: percentOfWidth(x),
          width: percentOfWidth(w),
          height: percentOfHeight(h),
          [edge]: percentOfHeight(y),
        }}
      />
    </div>
  );
}

const ALIGN = { left: "", center: "text-center", justify: "text-justify" };

function Paragraph({ runs, align = "justify", border, bullet }: ParagraphBlock) {
  const text = runs.length ? <Runs runs={runs} /> : "\u00a0";
  return (
    <p
      className={cn(
        "wrap-anywhere whitespace-pre-line",
        ALIGN[align],
        border && "border-current border-b-[1.5px] pb-px",
        bullet && "flex gap-2.5 pl-9",
      )}
    >
      {bullet ? (
        <>
          <span>•</span>
          <span className="min-w-0 flex-1">{text}</span>
        </>
      ) : (
        text
      )}
    </p>
  );
}

const Runs = ({ runs }: { runs: readonly Run[] }) =>
  runs.map(([text, { b, i, u, ph } = {}], index) => {
    const Tag = ph ? "mark" : "span";
    return (
      <Tag
        // biome-ignore lint/suspicious/noArrayIndexKey: runs have no id
        key={index}
        className={cn(
          b && "font-bold",
          i && "italic",
          u && "underline",
          ph && "border-warning-tint border-b bg-warning-tint text-current",
        )}
      >
        {text}
      </Tag>
    );
  });

const CELL_ALIGN = { r: "text-right", c: "text-center" };

/** With thousands of rows, each change in the form would block the window for seconds. */
const MAX_SHOWN_ROWS = 500;

/** The width of the text on a printed page in portrait format, and the font size of tables that fit. */
const TEXT_WIDTH_PT = 482;
const MAX_FONT_SIZE_PT = 10;

/** Memoized, because a long table is slow to render. */
const TablePreview = memo(function TablePreview({ cols, rows, foot }: TableBlock) {
  const lines = [cols.map(({ h }) => h), ...rows, ...(foot ? [foot] : [])];
  const { widths, fontSize } = fitColumns(cols, lines, TEXT_WIDTH_PT, MAX_FONT_SIZE_PT);
  const hiddenRowCount = rows.length - MAX_SHOWN_ROWS;
  const alignClass = (column: number) => {
    const { a } = cols[column];
    return a && CELL_ALIGN[a];
  };
  const cellClass = "border border-current px-[0.4em] wrap-anywhere";
  return (
    <div className="@container">
      <table
        className="my-1 w-full table-fixed border-collapse leading-[1.2]"
        style={{ fontSize: `min(12px, ${(fontSize / TEXT_WIDTH_PT) * 100}cqw)` }}
      >
        <thead>
          <tr>
            {cols.map(({ h }, column) => (
              <th
                key={h}
                style={{ width: `${(widths[column] / TEXT_WIDTH_PT) * 100}%` }}
                className={cn(cellClass, alignClass(column) ?? "text-left")}
              >
                {h}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.slice(0, MAX_SHOWN_ROWS).map((row, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: rows have no id
            <tr key={index}>
              {row.map((text, column) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: the columns stay
                <td key={column} className={cn(cellClass, alignClass(column))}>
                  {text}
                </td>
              ))}
            </tr>
          ))}
          {hiddenRowCount > 0 && (
            <tr>
              <td colSpan={cols.length} className={cn(cellClass, "bg-tint py-2 text-center")}>
                {`The file has ${inr(hiddenRowCount)} more ${hiddenRowCount > 1 ? "rows" : "row"} here.`}
              </td>
            </tr>
          )}
          {foot && (
            <tr className="font-bold">
              {foot.map((text, column) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: the columns stay
                <td key={column} className={cn(cellClass, cols[column].a === "r" && "text-right")}>
                  {text}
                </td>
              ))}
            </tr>
          )}
        </tbody>
      </table>
    </div>
  );
});
