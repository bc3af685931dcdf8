import { expect, test } from "vitest";
import { readZip } from "./zip";

test("reads the sizes from the ZIP64 field, which reporting programs write", () => {
  const name = Buffer.from("a.txt");
  const header = Buffer.alloc(30);
  header.writeUInt16LE(name.length, 26);
  const file = Buffer.concat([header, name, Buffer.from("Rao")]);
  // A field of another program with one byte, then the ZIP64 field with both sizes.
  const extra = Buffer.from([9, 9, 1, 0, 0, 1, 0, 16, 0, 3, 0, 0, 0, 0, 0, 0, 0, 3, 0, 0, 0, 0, 0, 0, 0]);
  const entry = Buffer.alloc(46);
  entry.write("PK\x01\x02", "latin1");
  entry.fill(0xff, 20, 28);
  entry.writeUInt16LE(name.length, 28);
  entry.writeUInt16LE(extra.length, 30);
  const end = Buffer.alloc(22);
  end.write("PK\x05\x06", "latin1");
  end.writeUInt32LE(file.length, 16);
  const files = readZip(Buffer.concat([file, entry, name, extra, end]));
  expect(files.get("a.txt")?.bytes.toString()).toBe("Rao");
});
