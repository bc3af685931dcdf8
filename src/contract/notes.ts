import { noteBlockTypes } from "./constants/notes";
import { boolean, emptyOutputSchema, type Infer, listOf, object, oneOf, text } from "./fields";
import { get, post } from "./operation";

/** A paragraph, heading or list item in a user's notes. */
export const noteBlockSchema = object({
  /** The renderer creates this id, so it isn't always a UUID. */
  id: text(),
  type: oneOf(noteBlockTypes),
  text: text({ max: 10_000 }),
  /** Only for checklist items. */
  checked: boolean().optional(),
});
export type NoteBlock = Infer<typeof noteBlockSchema>;

export const getNotesOutputSchema = object({ blocks: listOf(noteBlockSchema) });
/**
 * The whole document. It replaces the stored one, except for what the user has written on another device since reading
 * it.
 */
export const saveNotesInputSchema = object({
  blocks: listOf(noteBlockSchema, { max: 2000 }),
  /** The document when it was read. Without it, changes from other devices are overwritten. */
  madeOf: getNotesOutputSchema.optional(),
  /** The lines of earlier saves without an answer. If they are stored, they don't come from another device. */
  unanswered: listOf(noteBlockSchema).optional(),
});

export const noteOperations = {
  "notes.get": get("/v1/notes", emptyOutputSchema, getNotesOutputSchema),
  "notes.save": post("/v1/notes", saveNotesInputSchema, getNotesOutputSchema),
};
