import { SaxesParser } from "saxes";
import { SpreadsheetTooLargeError } from "./sheet";
import { unzipText, type ZippedFile } from "./zip";

/** No real list has so much text, and any computer has enough memory for it. */
const MAX_TEXT_LENGTH = 50_000_000;

/** Cells with a format but no value, which make up most of a large spreadsheet. */
const EMPTY_CELLS = /<c r="\w+"[^<>]*\/>/g;

export type Attributes = Partial<Record<string, string>>;

interface ElementListener {
  onStart?: (element: string, attributes: Attributes) => void;
  onEnd?: (element: string, text: string, parent: string | undefined) => void;
}

/** Passes each element's name without its namespace prefix, because each program chooses its own. */
export async function readXml(
  file: ZippedFile | undefined,
  { onStart, onEnd }: ElementListener,
): Promise<void> {
  if (!file) return;
  const parser = new SaxesParser({ xmlns: false, position: false });
  const openElements: string[] = [];
  let text = "";
  let length = 0;
  /** The length since the last tag. The parser may keep this text in memory, so it also counts towards the limit. */
  let unparsedLength = 0;
  const addText = (more: string) => {
    text += more;
    length += more.length;
  };
  parser.on("text", addText);
  parser.on("cdata", addText);
  parser.on("opentag", ({ name, attributes }) => {
    const element = name.slice(name.indexOf(":") + 1);
    openElements.push(element);
    text = "";
    unparsedLength = 0;
    onStart?.(element, attributes);
  });
  parser.on("closetag", () => {
    const element = openElements.pop()!;
    onEnd?.(element, text, openElements.at(-1));
    text = "";
    unparsedLength = 0;
  });
  for await (const piece of unzipText(file)) {
    unparsedLength += piece.length;
    parser.write(piece.replace(EMPTY_CELLS, ""));
    if (length + unparsedLength > MAX_TEXT_LENGTH) throw new SpreadsheetTooLargeError();
  }
  parser.close();
}
