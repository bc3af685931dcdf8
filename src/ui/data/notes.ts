import { useQuery } from "@tanstack/react-query";
import { create } from "zustand";
import type { NoteBlock } from "@/contract/notes";
import { showErrorToast } from "@/ui/kit/overlays/toastStore";
import { mayHaveSucceeded } from "./api/ApiError";
import { callApi } from "./api/callApi";
import { queryClient } from "./api/queryClient";

export type NoteBlocks = readonly NoteBlock[];

interface Draft {
  /** The document with the user's changes. Undefined once the server has stored it. */
  blocks?: NoteBlocks;
  status: "idle" | "unsaved" | "saving" | "saved";
  /** Whether the last save has failed. The next one may fail as well. */
  hasFailed?: boolean;
}

const QUERY_KEY = ["notes"] as const;
const SAVE_DEBOUNCE_MS = 800;
const NO_DRAFT: Draft = { blocks: undefined, status: "idle", hasFailed: false };

/** Not part of the editor, because the last changes may still be sent after it was closed. */
export const useNotesDraft = create<Draft>()(() => NO_DRAFT);

let timer: ReturnType<typeof setTimeout> | undefined;
let lastSent: NoteBlocks | undefined;
/** The stored document on which the draft is based. The server uses it to detect changes from another device. */
let madeOf: NoteBlocks | undefined;
/** The lines that were sent since then without an answer so far. The server may have stored them. */
let unanswered: NoteBlock[] = [];
let runningSave: Promise<void> | undefined;

/** The user's own notes. Each editor loads them again, because they may have been changed on another device. */
export const useQuickNotes = () =>
  useQuery({
    queryKey: QUERY_KEY,
    queryFn: async (): Promise<NoteBlocks> => (await callApi("notes.get", {})).blocks,
    gcTime: 0,
  });

export function editNotes(blocks: NoteBlocks): void {
  if (!useNotesDraft.getState().blocks) {
    madeOf = queryClient.getQueryData(QUERY_KEY);
    unanswered = [];
  }
  useNotesDraft.setState({ blocks, status: "unsaved" });
  // Adding the same listener again has no effect.
  window.addEventListener("beforeunload", saveNotesNow);
  clearTimeout(timer);
  timer = setTimeout(saveNotes, SAVE_DEBOUNCE_MS);
}

/** Waits for a running save, then saves the latest changes. */
export async function saveNotes(): Promise<void> {
  clearTimeout(timer);
  await runningSave;
  saveNotesNow();
}

/** Saves without waiting, because the page or session is about to end. The main process sends the saves in order. */
export function saveNotesNow(): void {
  clearTimeout(timer);
  const { blocks } = useNotesDraft.getState();
  if (!blocks || blocks === lastSent) return;
  lastSent = blocks;
  useNotesDraft.setState({ status: "saving" });
  runningSave = sendDraft(blocks);
}

async function sendDraft(blocks: NoteBlocks): Promise<void> {
  const isNewest = () => useNotesDraft.getState().blocks === blocks;
  const sentBefore = unanswered;
  unanswered = [...new Set([...sentBefore, ...blocks])];
  try {
    const stored = await callApi("notes.save", {
      blocks: [...blocks],
      madeOf: madeOf && { blocks: [...madeOf] },
      unanswered: sentBefore,
    });
    madeOf = blocks;
    unanswered = [];
    // A load that started before the save may return the old document.
    await queryClient.cancelQueries({ queryKey: QUERY_KEY });
    if (!isNewest()) return;
    // After the editor was closed, nothing may be cached: the next editor has to load the notes again.
    if (queryClient.getQueryState(QUERY_KEY)) queryClient.setQueryData(QUERY_KEY, stored.blocks);
    useNotesDraft.setState({ blocks: undefined, status: "saved", hasFailed: false });
  } catch (error) {
    // A refused line isn't stored. Sent again, it would be refused again, even after the user has corrected it.
    if (!mayHaveSucceeded(error)) unanswered = sentBefore;
    showErrorToast("Could not save notes", error, "Please try again in a moment.");
    if (lastSent === blocks) lastSent = undefined;
    if (isNewest()) useNotesDraft.setState({ status: "unsaved", hasFailed: true });
  }
}

export function discardNotesDraft(): void {
  clearTimeout(timer);
  useNotesDraft.setState(NO_DRAFT);
}
