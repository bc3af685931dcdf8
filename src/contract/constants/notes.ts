export const noteBlockTypes = ["paragraph", "heading", "ordered", "checklist"] as const;
export type NoteBlockType = (typeof noteBlockTypes)[number];
