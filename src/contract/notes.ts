import { noteBlockTypes } from "./choices/notes";
import { boolean, emptyOutputSchema, listOf, object, oneOf, type Read, text } from "./fields";
import { get, post } from "./operation";

/** A block of a user's quick notes. */
export const noteBlockSchema = object({
  /** Made by the page, so any text. */
  id: text(),
  type: oneOf(noteBlockTypes),
  text: text({ max: 10_000 }),
  /** Only for an item of a checklist. */
  checked: boolean().optional(),
});
export type NoteBlock = Read<typeof noteBlockSchema>;

export const getNotesOutputSchema = object({ blocks: listOf(noteBlockSchema) });
/** The whole document: it replaces the stored one, but for what was written on another machine since it was read. */
export const saveNotesInputSchema = object({
  blocks: listOf(noteBlockSchema, { max: 2000 }),
  /** The document as it was read. Whoever leaves it out replaces whatever is there. */
  madeOf: getNotesOutputSchema.optional(),
});

export const noteOperations = {
  "notes.get": get("/v1/notes", emptyOutputSchema, getNotesOutputSchema),
  "notes.save": post("/v1/notes", saveNotesInputSchema, getNotesOutputSchema),
};
