import { readImageInfo } from "@/rules/files/images";

export const decodeBase64 = (base64Data: string) =>
  Uint8Array.from(atob(base64Data), (letter) => letter.charCodeAt(0));

/** Returns an image's height divided by its width. If the size is unknown, it returns the proportions of a banner. */
export function imageAspect(file: Uint8Array): number {
  const { width, height } = readImageInfo(file) ?? { width: 2000, height: 300 };
  return height / width;
}
