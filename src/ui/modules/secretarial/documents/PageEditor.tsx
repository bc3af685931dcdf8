import { type KeyboardEvent, type PointerEvent, useRef } from "react";
import type { ImageBox } from "@/contract/secretarialLetterheads";
import {
  defaultBox,
  distanceToText,
  moveBox,
  PAGE_MM,
  resizeBox,
} from "@/rules/secretarial/documents/letterheadGeometry";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";

const SHEET_PX = 340;
const PX_PER_MM = SHEET_PX / PAGE_MM.width;
const toPixels = (mm: number) => mm * PX_PER_MM;

export interface EditableImage {
  src: string;
  box: ImageBox;
  onChange: (box: ImageBox) => void;
}

interface PageEditorProps {
  header?: EditableImage;
  footer?: EditableImage;
  disabled: boolean;
}

/** A small page on which users drag a letterhead's images to their positions. */
export function PageEditor({ header, footer, disabled }: PageEditorProps) {
  const resetPosition = ({ box, onChange }: EditableImage) => onChange(defaultBox(box.h / box.w));
  return (
    <>
      <div
        className="relative mt-2 mb-3 bg-card shadow-raised ring-1 ring-(--border-subtle)"
        style={{ width: SHEET_PX, height: toPixels(PAGE_MM.height) }}
      >
        <BodyLines
          top={header ? distanceToText(header.box) : 40}
          bottom={footer ? distanceToText(footer.box) : 34}
        />
        {header && <Draggable image={header} edge="top" disabled={disabled} />}
        {footer && <Draggable image={footer} edge="bottom" disabled={disabled} />}
      </div>
      {!disabled && (
        <div className="mb-2 flex gap-2">
          {header && (
            <Button size="sm" onClick={() => resetPosition(header)}>
              Reset header position
            </Button>
          )}
          {footer && (
            <Button size="sm" onClick={() => resetPosition(footer)}>
              Reset footer position
            </Button>
          )}
        </div>
      )}
      <p className="text-small text-subtle">
        Drag an image to move it; drag its corner to resize. The text of documents starts below the header and
        stops above the footer.
      </p>
    </>
  );
}

/** Grey lines that represent a document's text. `top` and `bottom` are their distances from the page's edges in mm. */
function BodyLines({ top, bottom }: { top: number; bottom: number }) {
  const count = Math.max(0, Math.floor((PAGE_MM.height - top - bottom) / 9));
  return (
    <div className="absolute" style={{ top: toPixels(top), left: toPixels(12), right: toPixels(12) }}>
      {Array.from({ length: count }, (_, line) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: all lines are equal
        <div key={line} className={cn("mb-1.5 h-[3px] bg-search", line % 5 === 4 && "w-3/5")} />
      ))}
    </div>
  );
}

interface DraggableProps {
  image: EditableImage;
  edge: "top" | "bottom";
  disabled: boolean;
}

const STEP_MM = 0.5;
const ARROWS: Record<string, [right: number, down: number] | undefined> = {
  ArrowLeft: [-STEP_MM, 0],
  ArrowRight: [STEP_MM, 0],
  ArrowUp: [0, -STEP_MM],
  ArrowDown: [0, STEP_MM],
};

/**
 * An image that users can drag. Dragging its corner changes its size. The arrow keys also move the image, or change its
 * size together with Shift.
 */
function Draggable({ image: { src, box, onChange }, edge, disabled }: DraggableProps) {
  /**
   * The pointer's position and the image's box when the drag started. Each movement is calculated from there, because
   * boxes are rounded to half a millimetre, and the rounding errors would add up.
   */
  const dragStart = useRef<{ x: number; y: number; box: ImageBox; isResize: boolean }>(undefined);

  function startDrag(event: PointerEvent<HTMLElement>) {
    const isResize = (event.target as HTMLElement).dataset.corner !== undefined;
    dragStart.current = { x: event.clientX, y: event.clientY, box, isResize };
    event.currentTarget.setPointerCapture(event.pointerId);
  }
  function continueDrag(event: PointerEvent) {
    if (!dragStart.current) return;
    const { x, y, box: startBox, isResize } = dragStart.current;
    const right = (event.clientX - x) / PX_PER_MM;
    const down = (event.clientY - y) / PX_PER_MM;
    onChange(isResize ? resizeBox(startBox, right) : moveBox(startBox, edge, right, down));
  }
  function handleKeyDown(event: KeyboardEvent) {
    const arrow = ARROWS[event.key];
    if (!arrow) return;
    event.preventDefault();
    const [right, down] = arrow;
    onChange(event.shiftKey ? resizeBox(box, right + down) : moveBox(box, edge, right, down));
  }
  const endDrag = () => {
    dragStart.current = undefined;
  };

  const style = {
    left: toPixels(box.x),
    [edge]: toPixels(box.y),
    width: toPixels(box.w),
    height: toPixels(box.h),
  };
  const image = <img src={src} alt="" draggable={false} className="size-full object-contain" />;
  if (disabled) {
    return (
      <div className="absolute" style={style}>
        {image}
      </div>
    );
  }
  const name = edge === "top" ? "Header" : "Footer";
  return (
    <button
      type="button"
      title={`${name}: drag to move, drag the corner to resize`}
      className="absolute cursor-move touch-none"
      style={style}
      onPointerDown={startDrag}
      onPointerMove={continueDrag}
      onPointerUp={endDrag}
      onLostPointerCapture={endDrag}
      onKeyDown={handleKeyDown}
    >
      {image}
      <span className="absolute -inset-0.5 border border-brand border-dashed" />
      <span
        data-corner
        className="absolute -right-1.5 -bottom-1.5 size-2.5 cursor-nwse-resize rounded-[2px] border border-card bg-brand"
      />
    </button>
  );
}
