import { readZip, unzipText } from "@/main/zip";

/** Reads one part of a Word file as XML, such as "word/document.xml". */
export async function readWordText(file: Buffer, part: string): Promise<string> {
  let text = "";
  for await (const piece of unzipText(readZip(file).get(part)!)) text += piece;
  return text;
}
