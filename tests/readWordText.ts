import { readZip, unzipText } from "@/main/zip";

/** The text of a part of a Word file. */
export async function readWordText(file: Buffer, part: string): Promise<string> {
  let text = "";
  for await (const piece of unzipText(readZip(file).get(part)!)) text += piece;
  return text;
}
