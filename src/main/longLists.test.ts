import { expect, test, vi } from "vitest";
import type { Requests } from "@/bridge/channels";
import { HttpClient } from "./httpClient";
import { keepLines, registerLongLists } from "./longLists";

const fetch = vi.hoisted(() => vi.fn<() => Promise<Response>>());
vi.mock("electron", () => ({ net: { fetch } }));
let nextItems: (listId: string) => ReturnType<Requests["rpc:nextItems"]> | Promise<unknown>;
vi.mock("./handle", () => ({
  handle: (_channel: string, run: typeof nextItems) => {
    nextItems = run;
  },
}));
registerLongLists();

const http = new HttpClient({
  baseUrl: "",
  getAccessToken: () => null,
  renewAccessToken: async () => null,
  watchSession: () => () => true,
});
const ANSWER = '{"ok":true,"data":{"count":3,"items":[\n {"fee":"₹ 1"},{"fee":"₹ 2"}\n,{"fee":"₹ 3"}\n]}}';

/** What the page gets of an answer that comes in pieces of seven bytes, up to where the line breaks off. */
async function receive(bytes?: number) {
  const sent = Buffer.from(ANSWER).subarray(0, bytes);
  async function* pieces() {
    for (let at = 0; at < sent.length; at += 7) yield sent.subarray(at, at + 7);
    if (bytes) throw new TypeError("terminated");
  }
  fetch.mockResolvedValue(new Response(ReadableStream.from(pieces())));
  const answer = keepLines(await http.request("GET", "/v1/tasks", {}, { inParts: true }));
  const lines: unknown[] = [];
  do lines.push(await nextItems(answer.listId!));
  while (typeof lines.at(-1) === "string" && lines.at(-1) !== "");
  return { answer, lines };
}

test("a long list comes line by line, however it is cut on its way", async () => {
  const { answer, lines } = await receive();
  expect(answer).toMatchObject({ ok: true, data: { count: 3, items: [] } });
  expect(lines).toEqual([' {"fee":"₹ 1"},{"fee":"₹ 2"}', ',{"fee":"₹ 3"}', ""]);
});

test("one that breaks off is no shorter list, but no answer", async () => {
  const { lines } = await receive(75);
  expect(lines).toEqual([
    ' {"fee":"₹ 1"},{"fee":"₹ 2"}',
    { ok: false, error: expect.objectContaining({ code: "offline" }) },
  ]);
});
