import { expect, test, vi } from "vitest";
import type { Requests } from "@/bridge/channels";
import { HttpClient } from "./httpClient";
import { registerNextItemsIpc, storeItemLines } from "./longLists";

const fetch = vi.hoisted(() => vi.fn<() => Promise<Response>>());
vi.mock("electron", () => ({ net: { fetch } }));
let nextItems: (listId: string) => ReturnType<Requests["rpc:nextItems"]> | Promise<unknown>;
vi.mock("./handleRequest", () => ({
  handleRequest: (_channel: string, run: typeof nextItems) => {
    nextItems = run;
  },
}));
registerNextItemsIpc();

const http = new HttpClient({
  baseUrl: "",
  getAccessToken: () => null,
  renewAccessToken: async () => null,
  createSessionCheck: () => () => true,
});
const ANSWER = '{"ok":true,"data":{"count":3,"items":[\n {"fee":"₹ 1"},{"fee":"₹ 2"}\n,{"fee":"₹ 3"}\n]}}';

/**
 * Returns what the page gets of an answer that arrives in chunks of seven bytes. With `bytes`, the connection
 * fails after that many.
 */
async function fetchAsPage(bytes?: number) {
  const sent = Buffer.from(ANSWER).subarray(0, bytes);
  async function* sendInPieces() {
    for (let at = 0; at < sent.length; at += 7) yield sent.subarray(at, at + 7);
    if (bytes) throw new TypeError("terminated");
  }
  fetch.mockResolvedValue(new Response(ReadableStream.from(sendInPieces())));
  const answer = storeItemLines(await http.request("GET", "/v1/tasks", {}, { isStreamed: true }));
  const itemLines: unknown[] = [];
  do itemLines.push(await nextItems(answer.listId!));
  while (typeof itemLines.at(-1) === "string" && itemLines.at(-1) !== "");
  return { answer, itemLines };
}

test("the page gets a long list line by line, wherever the network splits it", async () => {
  const { answer, itemLines } = await fetchAsPage();
  expect(answer).toMatchObject({ ok: true, data: { count: 3, items: [] } });
  expect(itemLines).toEqual([' {"fee":"₹ 1"},{"fee":"₹ 2"}', ',{"fee":"₹ 3"}', ""]);
});

test("a long list that is cut off ends with an error, not as a shorter list", async () => {
  const { itemLines } = await fetchAsPage(75);
  expect(itemLines).toEqual([
    ' {"fee":"₹ 1"},{"fee":"₹ 2"}',
    { ok: false, error: expect.objectContaining({ code: "offline" }) },
  ]);
});
