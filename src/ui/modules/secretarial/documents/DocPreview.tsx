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
  lh: ResolvedLetterhead;
  blocks?: readonly DocBlock[];
  className?: string;
}

/** A document as it will be printed, on one sheet of its length. */
export const DocPreview = ({ lh, blocks = [], className }: DocPreviewProps) => (
  <div
    className={cn(
      "flex flex-col rounded-[2px] border border-subtle bg-card px-8 py-7 font-paper text-primary leading-[1.2] shadow-raised",
      className,
    )}
  >
    <LetterheadTop lh={lh} />
    {blocks.map((block, index) =>
      block.kind === "table" ? (
        // biome-ignore lint/suspicious/noArrayIndexKey: blocks have nothing of their own, and each is drawn anew
        <PaperTable key={index} {...block} />
      ) : (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same
        <Paragraph key={index} {...block} />
      ),
    )}
    <LetterheadFoot lh={lh} />
  </div>
);

function LetterheadTop({ lh }: { lh: ResolvedLetterhead }) {
  const { name, former, lines, layout = "center", headerImage, headerBox } = lh;
  if (headerImage && headerBox) return <PlacedImage src={headerImage} box={headerBox} edge="top" />;
  if (headerImage) return <img src={headerImage} alt={name} className="mb-4 w-full" />;
  // On one line, however long.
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

function LetterheadFoot({ lh }: { lh: ResolvedLetterhead }) {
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

/** A picture at its place: the sheet's width stands for the page's. */
function PlacedImage({ src, box, edge }: PlacedImageProps) {
  const { x, y, w, h } = box;
  const band = distanceToText(box);
  const ofBand = (mm: number) => `${(mm / band) * 100}%`;
  const ofWidth = (mm: number) => `${(mm / PAGE_MM.width) * 100}%`;
  return (
    <div
      className={cn("relative -mx-8 shrink-0", edge === "top" ? "-mt-7 mb-2" : "-mb-7 mt-auto")}
      style={{ aspectRatio: `${PAGE_MM.width} / ${band}` }}
    >
      <img
        src={src}
        alt=""
        className="absolute object-contain"
        style={{ left: ofWidth(x), width: ofWidth(w), height: ofBand(h), [edge]: ofBand(y) }}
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
        // biome-ignore lint/suspicious/noArrayIndexKey: runs have nothing of their own, and each is drawn anew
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

/** A sheet with thousands of rows would hold the window up for seconds, at each choice in the form beside it. */
const MOST_SHOWN = 500;

/** Between the margins of an upright page, in points, and the size of a table's letters there. */
const TEXT_WIDTH = 482;
const CELL_TEXT = 10;

/** It is drawn again only when it has changed. */
const PaperTable = memo(function PaperTable({ cols, rows, foot }: TableBlock) {
  const lines = [cols.map(({ h }) => h), ...rows, ...(foot ? [foot] : [])];
  const { widths, fontSize } = fitColumns(cols, lines, TEXT_WIDTH, CELL_TEXT);
  const left = rows.length - MOST_SHOWN;
  const alignOf = (column: number) => {
    const { a } = cols[column];
    return a && CELL_ALIGN[a];
  };
  const cell = "border border-current px-[0.4em] wrap-anywhere";
  return (
    <div className="@container">
      <table
        className="my-1 w-full table-fixed border-collapse leading-[1.2]"
        style={{ fontSize: `min(12px, ${(fontSize / TEXT_WIDTH) * 100}cqw)` }}
      >
        <thead>
          <tr>
            {cols.map(({ h }, column) => (
              <th
                key={h}
                style={{ width: `${(widths[column] / TEXT_WIDTH) * 100}%` }}
                className={cn(cell, alignOf(column) ?? "text-left")}
              >
                {h}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.slice(0, MOST_SHOWN).map((row, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: rows are drawn anew
            <tr key={index}>
              {row.map((text, column) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: the columns stay
                <td key={column} className={cn(cell, alignOf(column))}>
                  {text}
                </td>
              ))}
            </tr>
          ))}
          {left > 0 && (
            <tr>
              <td colSpan={cols.length} className={cn(cell, "bg-tint py-2 text-center")}>
                {`The file has ${inr(left)} more ${left > 1 ? "rows" : "row"} here.`}
              </td>
            </tr>
          )}
          {foot && (
            <tr className="font-bold">
              {foot.map((text, column) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: the columns stay
                <td key={column} className={cn(cell, cols[column].a === "r" && "text-right")}>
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
