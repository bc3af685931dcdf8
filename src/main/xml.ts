import { SaxesParser } from "saxes";
import { TooLarge } from "./sheet";
import { unzipText, type ZippedFile } from "./zip";

/** No list has so much text, and no memory is too small for it. */
const MAX_LENGTH = 50_000_000;

/** Most of a large file: cells of a spreadsheet that have a format and nothing else. */
const EMPTY_CELLS = /<c r="\w+"[^<>]*\/>/g;

export type Attributes = Partial<Record<string, string>>;

interface Listener {
  begins?: (element: string, attributes: Attributes) => void;
  ends?: (element: string, text: string, parent: string | undefined) => void;
}

/** Tells of all elements in their order. Their prefixes are left out: programs choose their own. */
export async function readXml(file: ZippedFile | undefined, { begins, ends }: Listener): Promise<void> {
  if (!file) return;
  const parser = new SaxesParser({ xmlns: false, position: false });
  const open: string[] = [];
  let text = "";
  let length = 0;
  /** What the parser keeps until the next tag comes. */
  let kept = 0;
  const addText = (more: string) => {
    text += more;
    length += more.length;
  };
  parser.on("text", addText);
  parser.on("cdata", addText);
  parser.on("opentag", ({ name, attributes }) => {
    const element = name.slice(name.indexOf(":") + 1);
    open.push(element);
    text = "";
    kept = 0;
    begins?.(element, attributes);
  });
  parser.on("closetag", () => {
    const element = open.pop()!;
    ends?.(element, text, open.at(-1));
    text = "";
    kept = 0;
  });
  for await (const piece of unzipText(file)) {
    kept += piece.length;
    parser.write(piece.replace(EMPTY_CELLS, ""));
    if (length + kept > MAX_LENGTH) throw new TooLarge();
  }
  parser.close();
}
