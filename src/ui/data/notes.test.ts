import { beforeEach, expect, test, vi } from "vitest";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { changeNotes, forgetNotes, type NoteBlocks, sendNotes, useNotesDraft } from "./notes";

/** What was sent, each with the way to answer it. */
const sent: { text: string; answer: (error?: Error) => void }[] = [];
vi.mock("./engine/callApi", () => ({
  callApi: (_op: string, { blocks }: { blocks: NoteBlocks }) =>
    new Promise<void>((resolve, reject) => {
      sent.push({ text: blocks[0].text, answer: (error) => (error ? reject(error) : resolve()) });
    }),
}));
vi.hoisted(() => vi.stubGlobal("window", { addEventListener: () => {} }));
vi.useFakeTimers();

beforeEach(() => {
  sent.length = 0;
  forgetNotes();
});
const type = async (text: string, pause = 800) => {
  changeNotes([{ id: "1", type: "paragraph", text }]);
  await vi.advanceTimersByTimeAsync(pause);
};
const texts = () => sent.map(({ text }) => text);
const status = () => useNotesDraft.getState().status;

test("saves go one after another, the newest document next, and a late answer says nothing of later words", async () => {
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

test("what failed stays unsaved, and goes with the next chance", async () => {
  await type("Call the bank");
  sent[0].answer(new Error("Could not reach the server."));
  await vi.advanceTimersByTimeAsync(0);
  expect(status()).toBe("unsaved");
  expect(useToastStore.getState().toasts.at(-1)).toMatchObject({ title: "Could not save notes" });
  sendNotes();
  expect(texts()).toEqual(["Call the bank", "Call the bank"]);
});
