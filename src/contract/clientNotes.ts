import { emptyOutputSchema, idSchema, itemsOf, object, type Read, text, uuid } from "./fields";
import { get, post } from "./operation";

/** A note that staff post about a client. Notes are never edited. */
export const clientNoteSchema = object({
  id: uuid(),
  clientId: uuid(),
  body: text(),
  /** The name of who posted it. */
  author: text(),
  authorId: uuid(),
  authorInitials: text(),
  createdAt: text(),
});
export type ClientNote = Read<typeof clientNoteSchema>;

export const listClientNotesQuerySchema = object({ clientId: uuid() });
export const createClientNoteInputSchema = object({ clientId: uuid(), body: text({ min: 1, max: 4000 }) });

export const clientNoteOperations = {
  "clientNotes.list": get("/v1/client-notes", listClientNotesQuerySchema, itemsOf(clientNoteSchema)),
  "clientNotes.create": post("/v1/client-notes", createClientNoteInputSchema, clientNoteSchema),
  "clientNotes.delete": post("/v1/client-notes/delete", idSchema, emptyOutputSchema),
};
