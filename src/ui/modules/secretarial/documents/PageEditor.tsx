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
const px = (mm: number) => mm * PX_PER_MM;

export interface PlacedPicture {
  src: string;
  box: ImageBox;
  onChange: (box: ImageBox) => void;
}

interface PageEditorProps {
  header?: PlacedPicture;
  footer?: PlacedPicture;
  disabled: boolean;
}

/** A small page on which a letterhead's pictures are dragged to their places. */
export function PageEditor({ header, footer, disabled }: PageEditorProps) {
  const reset = ({ box, onChange }: PlacedPicture) => onChange(defaultBox(box.h / box.w));
  return (
    <>
      <div
        className="relative mt-2 mb-3 bg-card shadow-raised ring-1 ring-(--border-subtle)"
        style={{ width: SHEET_PX, height: px(PAGE_MM.height) }}
      >
        <BodyLines
          top={header ? distanceToText(header.box) : 40}
          bottom={footer ? distanceToText(footer.box) : 34}
        />
        {header && <Draggable item={header} edge="top" disabled={disabled} />}
        {footer && <Draggable item={footer} edge="bottom" disabled={disabled} />}
      </div>
      {!disabled && (
        <div className="mb-2 flex gap-2">
          {header && (
            <Button size="sm" onClick={() => reset(header)}>
              Reset header position
            </Button>
          )}
          {footer && (
            <Button size="sm" onClick={() => reset(footer)}>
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

/** Stands for the text of documents, between the millimetres that the letterhead takes. */
function BodyLines({ top, bottom }: { top: number; bottom: number }) {
  const count = Math.max(0, Math.floor((PAGE_MM.height - top - bottom) / 9));
  return (
    <div className="absolute" style={{ top: px(top), left: px(12), right: px(12) }}>
      {Array.from({ length: count }, (_, line) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they are all alike
        <div key={line} className={cn("mb-1.5 h-[3px] bg-search", line % 5 === 4 && "w-3/5")} />
      ))}
    </div>
  );
}

interface DraggableProps {
  item: PlacedPicture;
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

/** A picture that is moved by itself and resized by its corner, or by the arrow keys, with Shift to resize. */
function Draggable({ item: { src, box, onChange }, edge, disabled }: DraggableProps) {
  /** Where the pointer was pressed, and the box as it was then: steps of half a millimetre don't add up. */
  const press = useRef<{ x: number; y: number; box: ImageBox; isResize: boolean }>(undefined);

  function start(event: PointerEvent<HTMLElement>) {
    const isResize = (event.target as HTMLElement).dataset.corner !== undefined;
    press.current = { x: event.clientX, y: event.clientY, box, isResize };
    event.currentTarget.setPointerCapture(event.pointerId);
  }
  function drag(event: PointerEvent) {
    if (!press.current) return;
    const { x, y, box: pressed, isResize } = press.current;
    const right = (event.clientX - x) / PX_PER_MM;
    const down = (event.clientY - y) / PX_PER_MM;
    onChange(isResize ? resizeBox(pressed, right) : moveBox(pressed, edge, right, down));
  }
  function step(event: KeyboardEvent) {
    const arrow = ARROWS[event.key];
    if (!arrow) return;
    event.preventDefault();
    const [right, down] = arrow;
    onChange(event.shiftKey ? resizeBox(box, right + down) : moveBox(box, edge, right, down));
  }
  const end = () => {
    press.current = undefined;
  };

  const place = { left: px(box.x), [edge]: px(box.y), width: px(box.w), height: px(box.h) };
  const picture = <img src={src} alt="" draggable={false} className="size-full object-contain" />;
  if (disabled) {
    return (
      <div className="absolute" style={place}>
        {picture}
      </div>
    );
  }
  const name = edge === "top" ? "Header" : "Footer";
  return (
    <button
      type="button"
      title={`${name}: drag to move, drag the corner to resize`}
      className="absolute cursor-move touch-none"
      style={place}
      onPointerDown={start}
      onPointerMove={drag}
      onPointerUp={end}
      onLostPointerCapture={end}
      onKeyDown={step}
    >
      {picture}
      <span className="absolute -inset-0.5 border border-brand border-dashed" />
      <span
        data-corner
        className="absolute -right-1.5 -bottom-1.5 size-2.5 cursor-nwse-resize rounded-[2px] border border-card bg-brand"
      />
    </button>
  );
}
