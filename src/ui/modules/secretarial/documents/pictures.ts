import { readImageInfo } from "@/rules/files/images";

export const bytesOf = (base64Data: string) =>
  Uint8Array.from(atob(base64Data), (letter) => letter.charCodeAt(0));

/** A picture's height as a part of its width. One that can't be measured is taken for a banner. */
export function aspectOf(file: Uint8Array): number {
  const { width, height } = readImageInfo(file) ?? { width: 2000, height: 300 };
  return height / width;
}
