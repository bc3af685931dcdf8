import { useQuery } from "@tanstack/react-query";
import { create } from "zustand";
import type { NoteBlock } from "@/contract/notes";
import { tellFailure } from "@/ui/kit/overlays/toastStore";
import { callApi } from "./engine/callApi";
import { queryClient } from "./engine/queryClient";

export type NoteBlocks = readonly NoteBlock[];

interface Draft {
  /** The document as the user has changed it, until the server has it. */
  blocks?: NoteBlocks;
  status: "idle" | "unsaved" | "saving" | "saved";
  /** Whether the last save failed: the next may as well. */
  hasFailed?: boolean;
}

const QUERY_KEY = ["notes"] as const;
const SAVE_DEBOUNCE_MS = 800;
const UNCHANGED: Draft = { blocks: undefined, status: "idle", hasFailed: false };

/** It outlives the editor: what was typed there last is still on its way. */
export const useNotesDraft = create<Draft>()(() => UNCHANGED);

let timer: ReturnType<typeof setTimeout> | undefined;
let sent: NoteBlocks | undefined;
/** What the draft was made of, as the server had it: what differs there was written on another machine. */
let madeOf: NoteBlocks | undefined;
let saving: Promise<void> | undefined;

/** The user's own document. Each editor reads it anew: he may have written on another machine meanwhile. */
export const useQuickNotes = () =>
  useQuery({
    queryKey: QUERY_KEY,
    queryFn: async (): Promise<NoteBlocks> => (await callApi("notes.get", {})).blocks,
    gcTime: 0,
  });

export function changeNotes(blocks: NoteBlocks): void {
  if (!useNotesDraft.getState().blocks) madeOf = queryClient.getQueryData(QUERY_KEY);
  useNotesDraft.setState({ blocks, status: "unsaved" });
  // However often it is added, it counts once.
  window.addEventListener("beforeunload", sendNotes);
  clearTimeout(timer);
  timer = setTimeout(saveNotes, SAVE_DEBOUNCE_MS);
}

/** Saves what the server doesn't have yet, once the save before has ended. */
export async function saveNotes(): Promise<void> {
  clearTimeout(timer);
  await saving;
  sendNotes();
}

/** The same at once, for a page or a session that is about to end. The host keeps the order. */
export function sendNotes(): void {
  clearTimeout(timer);
  const { blocks } = useNotesDraft.getState();
  if (!blocks || blocks === sent) return;
  sent = blocks;
  useNotesDraft.setState({ status: "saving" });
  saving = send(blocks);
}

async function send(blocks: NoteBlocks): Promise<void> {
  const isNewest = () => useNotesDraft.getState().blocks === blocks;
  try {
    const stored = await callApi("notes.save", {
      blocks: [...blocks],
      madeOf: madeOf && { blocks: [...madeOf] },
    });
    madeOf = blocks;
    // A load that began before may bring the document as it was.
    await queryClient.cancelQueries({ queryKey: QUERY_KEY });
    if (!isNewest()) return;
    // Without an editor nobody reads it, and the next one shall not begin with it.
    if (queryClient.getQueryState(QUERY_KEY)) queryClient.setQueryData(QUERY_KEY, stored.blocks);
    useNotesDraft.setState({ blocks: undefined, status: "saved", hasFailed: false });
  } catch (error) {
    tellFailure("Could not save notes", error, "Please try again in a moment.");
    if (sent === blocks) sent = undefined;
    if (isNewest()) useNotesDraft.setState({ status: "unsaved", hasFailed: true });
  }
}

/** What was typed is nobody else's. */
export function forgetNotes(): void {
  clearTimeout(timer);
  useNotesDraft.setState(UNCHANGED);
}
