import { beforeEach, expect, test, vi } from "vitest";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { discardNotesDraft, editNotes, type NoteBlocks, saveNotesNow, useNotesDraft } from "./notes";

/** The texts that were sent, each with a function that answers the request. */
const sent: { text: string; answer: (error?: Error) => void }[] = [];
vi.mock("./api/callApi", () => ({
  callApi: (_op: string, { blocks }: { blocks: NoteBlocks }) =>
    new Promise<void>((resolve, reject) => {
      sent.push({ text: blocks[0].text, answer: (error) => (error ? reject(error) : resolve()) });
    }),
}));
vi.hoisted(() => vi.stubGlobal("window", { addEventListener: () => {} }));
vi.useFakeTimers();

beforeEach(() => {
  sent.length = 0;
  discardNotesDraft();
});
const type = async (text: string, pause = 800) => {
  editNotes([{ id: "1", type: "paragraph", text }]);
  await vi.advanceTimersByTimeAsync(pause);
};
const texts = () => sent.map(({ text }) => text);
const status = () => useNotesDraft.getState().status;

test("saves run one after another, and only the latest document is saved next", async () => {
  await type("G", 300);
  await type("GST");
  expect([texts(), status()]).toEqual([["GST"], "saving"]);
  await type("GST due");
  await type("GST due on");
  expect([texts(), status()]).toEqual([["GST"], "unsaved"]);
  sent[0].answer();
  await vi.advanceTimersByTimeAsync(0);
  expect([texts(), status()]).toEqual([["GST", "GST due on"], "saving"]);
  sent[1].answer();
  await vi.advanceTimersByTimeAsync(0);
  expect(status()).toBe("saved");
});

test("after a failure, the document stays unsaved and is sent with the next save", async () => {
  await type("Call the bank");
  sent[0].answer(new Error("Could not reach the server."));
  await vi.advanceTimersByTimeAsync(0);
  expect(status()).toBe("unsaved");
  expect(useToastStore.getState().toasts.at(-1)).toMatchObject({ title: "Could not save notes" });
  saveNotesNow();
  expect(texts()).toEqual(["Call the bank", "Call the bank"]);
});
