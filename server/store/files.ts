import { randomUUID } from "node:crypto";
import { EMPTY_FILE_MESSAGE, removeDirectionMarks } from "@/contract/constants/files";
import { imageSizeError, readImageInfo } from "@/rules/files/images";
import { Refusal } from "./refusal";
import type { Store } from "./store";

export interface UploadedFile {
  fileName: string;
  mimeType: string;
  base64Data: string;
}
/** What a record stores about its file. */
export interface StoredFile {
  id: string;
  originalName: string;
  mimeType: string;
  sizeBytes: number;
}
export type FileContent = Pick<StoredFile, "originalName" | "mimeType"> & Pick<UploadedFile, "base64Data">;

/** One firm's files. They have their own table, so that lists of records don't read their content. */
export class Files {
  constructor(
    private readonly store: Store,
    private readonly firm: string,
  ) {}

  /** All uploads must be stored with this method, which checks them. */
  save({ fileName, mimeType, base64Data }: UploadedFile): StoredFile {
    const bytes = Buffer.from(base64Data, "base64");
    if (bytes.length === 0) throw new Refusal("validation_failed", EMPTY_FILE_MESSAGE);
    const image = readImageInfo(bytes);
    const problem = image && imageSizeError(image);
    if (problem) throw new Refusal("validation_failed", problem);
    const id = randomUUID();
    const originalName = removeDirectionMarks(fileName);
    this.store
      .prepare("INSERT INTO files (id, firm, name, mimeType, bytes) VALUES (?, ?, ?, ?, ?)")
      .run(id, this.firm, originalName, mimeType, bytes);
    return { id, originalName, mimeType, sizeBytes: bytes.length };
  }

  getOrThrow(id: string): FileContent {
    const file = this.store
      .prepare("SELECT name, mimeType, bytes FROM files WHERE id = ? AND firm = ?")
      .get(id, this.firm) as { name: string; mimeType: string; bytes: Uint8Array } | undefined;
    if (!file) throw new Refusal("not_found", "This file doesn't exist any more.");
    const { name, mimeType, bytes } = file;
    return { originalName: name, mimeType, base64Data: Buffer.from(bytes).toString("base64") };
  }

  delete(id: string): void {
    this.store.prepare("DELETE FROM files WHERE id = ? AND firm = ?").run(id, this.firm);
  }
}
