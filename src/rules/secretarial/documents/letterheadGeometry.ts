import type { ImageBox } from "@/contract/secretarialLetterheads";

/** An upright A4 page. */
export const PAGE_MM = { width: 210, height: 297 };
/** Between a placed picture and the text. */
const GAP_MM = 4;
const SIDE_MM = 12;

const within = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most);
const toHalf = (mm: number) => Math.round(mm * 2) / 2;

/** A picture's place, kept on the page and off the text. */
export function clampBox({ x, y, w, h }: ImageBox, { width, height } = PAGE_MM): ImageBox {
  const most = height / 3;
  const breadth = within(w, 10, width);
  return {
    x: toHalf(within(x, 0, width - breadth)),
    y: toHalf(within(y, 0, most)),
    w: toHalf(breadth),
    h: toHalf(within(h, 3, most)),
  };
}

/** Where a new picture lands. Its height is `aspect` times its width. */
export function defaultBox(aspect: number): ImageBox {
  const w = PAGE_MM.width - 2 * SIDE_MM;
  return clampBox({ x: SIDE_MM, y: 8, w, h: w * aspect });
}

/** A picture within its place: whole, undistorted and in the middle. Its height is `aspect` times its width. */
export function fitBox({ x, y, w, h }: ImageBox, aspect: number): ImageBox {
  const width = Math.min(w, h / aspect);
  const height = width * aspect;
  return { x: x + (w - width) / 2, y: y + (h - height) / 2, w: width, h: height };
}

/** A picture's place after it was dragged so many millimetres. A footer's counts from the page's foot. */
export const moveBox = (box: ImageBox, edge: "top" | "bottom", right: number, down: number): ImageBox =>
  clampBox({ ...box, x: box.x + right, y: box.y + (edge === "top" ? down : -down) });

/** The same after its corner was dragged to the right. The picture keeps its proportion. */
export const resizeBox = (box: ImageBox, right: number): ImageBox =>
  clampBox({ ...box, w: box.w + right, h: ((box.w + right) * box.h) / box.w });

/** The same place on a page that lies on its side: a banner stands in the middle, a logo keeps its distance from its side. */
export function landscapeBox(box: ImageBox): ImageBox {
  const { width, height } = PAGE_MM;
  const third = Math.floor((box.x + box.w / 2) / (width / 3));
  return { ...box, x: [box.x, (height - box.w) / 2, box.x + height - width][third] };
}

/** How far from the page's edge the text has to stay for a placed picture. */
export const distanceToText = ({ y, h }: ImageBox): number => y + h + GAP_MM;

/** How large the company's name is set, in points, so that it stays on one line. */
export function letterheadNamePt(name: string, landscape = false): number {
  const fitting = (landscape ? 774 : 527) / (Math.max(name.trim().length, 1) * 0.68);
  return within(Math.floor(fitting * 2) / 2, 7, 14);
}
