import { emptyOutputSchema, type Infer, idSchema, itemsSchema, object, text, uuid } from "./fields";
import { get, post } from "./operation";

/** A note that staff members write about a client. Notes can't be edited. */
export const clientNoteSchema = object({
  id: uuid(),
  clientId: uuid(),
  body: text(),
  /** The author's name. */
  author: text(),
  authorId: uuid(),
  authorInitials: text(),
  createdAt: text(),
});
export type ClientNote = Infer<typeof clientNoteSchema>;

export const listClientNotesQuerySchema = object({ clientId: uuid() });
export const createClientNoteInputSchema = object({ clientId: uuid(), body: text({ min: 1, max: 4000 }) });

export const clientNoteOperations = {
  "clientNotes.list": get("/v1/client-notes", listClientNotesQuerySchema, itemsSchema(clientNoteSchema)),
  "clientNotes.create": post("/v1/client-notes", createClientNoteInputSchema, clientNoteSchema),
  "clientNotes.delete": post("/v1/client-notes/delete", idSchema, emptyOutputSchema),
};
