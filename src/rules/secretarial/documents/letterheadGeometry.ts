import type { ImageBox } from "@/contract/secretarialLetterheads";

/** An A4 page in portrait format. */
export const PAGE_MM = { width: 210, height: 297 };
/** The distance between an image and the text. */
const IMAGE_GAP_MM = 4;
const SIDE_MARGIN_MM = 12;

const clamp = (value: number, minimum: number, maximum: number) =>
  Math.min(Math.max(value, minimum), maximum);
const roundToHalf = (mm: number) => Math.round(mm * 2) / 2;

/** Moves and shrinks an image's box, so that the image stays on the page and leaves enough space for the text. */
export function clampBox({ x, y, w, h }: ImageBox, { width, height } = PAGE_MM): ImageBox {
  const maxHeight = height / 3;
  const boxWidth = clamp(w, 10, width);
  return {
    x: roundToHalf(clamp(x, 0, width - boxWidth)),
    y: roundToHalf(clamp(y, 0, maxHeight)),
    w: roundToHalf(boxWidth),
    h: roundToHalf(clamp(h, 3, maxHeight)),
  };
}

/** The box of a new image. `aspect` is the image's height divided by its width. */
export function defaultBox(aspect: number): ImageBox {
  const w = PAGE_MM.width - 2 * SIDE_MARGIN_MM;
  return clampBox({ x: SIDE_MARGIN_MM, y: 8, w, h: w * aspect });
}

/** Fits an image into the middle of its box without distorting it. `aspect` is its height divided by its width. */
export function fitBox({ x, y, w, h }: ImageBox, aspect: number): ImageBox {
  const width = Math.min(w, h / aspect);
  const height = width * aspect;
  return { x: x + (w - width) / 2, y: y + (h - height) / 2, w: width, h: height };
}

/** Moves an image's box. The position of a footer's image is measured from the bottom of the page. */
export const moveBox = (box: ImageBox, edge: "top" | "bottom", rightMm: number, downMm: number): ImageBox =>
  clampBox({ ...box, x: box.x + rightMm, y: box.y + (edge === "top" ? downMm : -downMm) });

/** Makes an image's box wider, or narrower if `rightMm` is negative. The proportions stay the same. */
export const resizeBox = (box: ImageBox, rightMm: number): ImageBox =>
  clampBox({ ...box, w: box.w + rightMm, h: ((box.w + rightMm) * box.h) / box.w });

/**
 * Converts an image's box to a page in landscape format. An image in the middle stays in the middle, others keep their
 * distance from the nearer side.
 */
export function landscapeBox(box: ImageBox): ImageBox {
  const { width, height } = PAGE_MM;
  const third = Math.floor((box.x + box.w / 2) / (width / 3));
  return { ...box, x: [box.x, (height - box.w) / 2, box.x + height - width][third] };
}

/** The distance in millimetres between the edge of the page and the text, with an image in between. */
export const distanceToText = ({ y, h }: ImageBox): number => y + h + IMAGE_GAP_MM;

/** The largest font size in points with which the company's name fits on one line. */
export function letterheadNamePt(name: string, landscape = false): number {
  const fittingPt = (landscape ? 774 : 527) / (Math.max(name.trim().length, 1) * 0.68);
  return clamp(Math.floor(fittingPt * 2) / 2, 7, 14);
}
