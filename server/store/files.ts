import { randomUUID } from "node:crypto";
import { EMPTY_FILE, inReadingOrder } from "@/contract/choices/files";
import { pictureIn, tooManyPixels } from "@/rules/files/pictures";
import { Refusal } from "./refusal";
import type { Store } from "./store";

/** A file as uploads carry it. */
export interface SentFile {
  fileName: string;
  mimeType: string;
  base64Data: string;
}
/** A file as records refer to it. */
export interface KeptFile {
  id: string;
  originalName: string;
  mimeType: string;
  sizeBytes: number;
}
/** A file as a download answers it. */
export type FileContent = Pick<KeptFile, "originalName" | "mimeType"> & Pick<SentFile, "base64Data">;

/** The files of one firm, in a table of their own, so that no list of records ever reads their bytes. */
export class Files {
  constructor(
    private readonly store: Store,
    private readonly firm: string,
  ) {}

  /** Every file that somebody sends comes in here. */
  keep({ fileName, mimeType, base64Data }: SentFile): KeptFile {
    const bytes = Buffer.from(base64Data, "base64");
    if (bytes.length === 0) throw new Refusal("validation_failed", EMPTY_FILE);
    const picture = pictureIn(bytes);
    const fault = picture && tooManyPixels(picture);
    if (fault) throw new Refusal("validation_failed", fault);
    const id = randomUUID();
    const originalName = inReadingOrder(fileName);
    this.store
      .sql("INSERT INTO files (id, firm, name, mimeType, bytes) VALUES (?, ?, ?, ?, ?)")
      .run(id, this.firm, originalName, mimeType, bytes);
    return { id, originalName, mimeType, sizeBytes: bytes.length };
  }

  need(id: string): FileContent {
    const file = this.store
      .sql("SELECT name, mimeType, bytes FROM files WHERE id = ? AND firm = ?")
      .get(id, this.firm) as { name: string; mimeType: string; bytes: Uint8Array } | undefined;
    if (!file) throw new Refusal("not_found", "This file doesn't exist any more.");
    const { name, mimeType, bytes } = file;
    return { originalName: name, mimeType, base64Data: Buffer.from(bytes).toString("base64") };
  }

  /** Forgets a file for good. */
  drop(id: string): void {
    this.store.sql("DELETE FROM files WHERE id = ? AND firm = ?").run(id, this.firm);
  }
}
