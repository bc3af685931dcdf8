import { expect, test, vi } from "vitest";

vi.mock("electron", () => ({ net: {} }));
const { HttpClientError } = await import("./httpClient");
const { UnansweredChanges } = await import("./unansweredChanges");

const ok = { ok: true, data: {} } as const;
const createForm = (place: string, isRetry = false) => ({ place, isRetry });

type Outcome = "done" | "offline" | "server_error" | "conflict" | "unauthenticated";

/** Sends changes one after another. Returns the key of each, numbered in the order in which the keys first appear. */
async function sendAndNumberKeys(
  presses: [input: object, outcome: Outcome, place?: string][],
  op = "todos.create",
): Promise<(number | undefined)[]> {
  const changes = new UnansweredChanges();
  const keys: (string | undefined)[] = [];
  for (const [input, code, place] of presses) {
    const send = async (key?: string) => {
      keys.push(key);
      if (code !== "done") throw new HttpClientError({ code, message: "No.", requestId: "" });
      return ok;
    };
    await changes
      .sendChange({ op, input, form: place ? createForm(place) : undefined }, send)
      .catch(() => {});
  }
  const known = [...new Set(keys)];
  return keys.map((key) => (key ? known.indexOf(key) + 1 : undefined));
}
const call = { title: "Call" };
const mail = { title: "Mail" };

test.each<[string, Parameters<typeof sendAndNumberKeys>[0], number[]]>([
  [
    "after a definite answer, the same change gets a new key",
    [
      [call, "unauthenticated"],
      [call, "conflict"],
      [call, "done"],
    ],
    [1, 2, 3],
  ],
  [
    "after an unknown result, the same change keeps its key, even if one repetition is refused",
    [
      [call, "offline"],
      [call, "server_error"],
      [call, "unauthenticated"],
      [call, "done"],
      [call, "done"],
    ],
    [1, 1, 1, 1, 2],
  ],
  [
    "the same input from another form keeps the key",
    [
      [call, "offline", "home"],
      [call, "done", "todo"],
    ],
    [1, 1],
  ],
  [
    "other input keeps the key only in the same place, until a conflict shows that the change was made",
    [
      [call, "offline", "home"],
      [mail, "done", "todo"],
      [mail, "conflict", "home"],
      [mail, "done", "home"],
    ],
    [1, 2, 1, 3],
  ],
  [
    "other input without a form gets a new key",
    [
      [call, "offline"],
      [mail, "done"],
    ],
    [1, 2],
  ],
])("keys of repeated changes: %s", async (_, presses, keys) => {
  expect(await sendAndNumberKeys(presses)).toEqual(keys);
});

test("several simultaneous changes are sent once each, and only the same input repeats them", async () => {
  const changes = new UnansweredChanges();
  const keys: unknown[] = [];
  const press = (input: object, code?: "offline") =>
    changes
      .sendChange({ op: "todos.create", input, form: createForm("home") }, async (key) => {
        keys.push(key);
        await new Promise((resolve) => setTimeout(resolve));
        if (code) throw new HttpClientError({ code, message: "No.", requestId: "" });
        return ok;
      })
      .catch(() => {});
  await Promise.all([press(call, "offline"), press(mail, "offline"), press(call, "offline")]);
  await press({ title: "Visit" });
  await press(mail);
  const [calls, mails, visit, mailsAgain] = keys;
  expect(new Set([calls, mails, visit]).size).toBe(3);
  expect(mailsAgain).toBe(mails);
});

test("changes that can safely be made twice have no key, and an edit with other input is no repetition", async () => {
  const edit = (name: string, version?: number) => ({ id: "1", name, version });
  const keys = (inputs: object[], op: string) =>
    sendAndNumberKeys(
      inputs.map((input) => [input, "offline", "home"]),
      op,
    );
  const edits = [
    { id: "1", name: "A" },
    { id: "1", name: "A" },
  ];
  expect(await keys(edits, "clients.update")).toEqual([undefined, undefined]);
  const versions = [edit("A", 1), edit("A", 1), edit("B", 1), edit("A", 2)];
  expect(await keys(versions, "secretarial.records.update")).toEqual([1, 1, 2, 3]);
  const templates = [{ templateId: "1" }, { templateId: "2" }, { templateId: "1" }];
  expect(await keys(templates, "recurringInvoiceTemplates.generateNow")).toEqual([1, 2, 1]);
});

test("repeating a change that had succeeded gives a success, but a conflict after other changes", async () => {
  const press = async (isRetry: boolean) => {
    const changes = new UnansweredChanges();
    const change = { op: "todos.create", input: call, form: createForm("home") };
    const lost = new HttpClientError({ code: "offline", message: "No.", requestId: "" });
    await changes.sendChange(change, () => Promise.reject(lost)).catch(() => {});
    return changes.sendChange({ ...change, form: createForm("home", isRetry) }, async () => ({
      ...ok,
      wasDone: true,
    }));
  };
  expect(await press(true)).toMatchObject(ok);
  await expect(press(false)).rejects.toThrow("Your first attempt was successful");
});

test("the same change of another user gets its own key", async () => {
  const changes = new UnansweredChanges();
  const keys: unknown[] = [];
  const press = async (userId: string, code?: "offline") => {
    const send = async (key?: string) => {
      keys.push(key);
      if (code) throw new HttpClientError({ code, message: "No.", requestId: "" });
      return ok;
    };
    await changes
      .sendChange({ op: "todos.create", input: call, userId, form: createForm("home") }, send)
      .catch(() => {});
  };
  await press("asha", "offline");
  await press("bina");
  await press("asha");
  expect(keys[1]).not.toBe(keys[0]);
  expect(keys[2]).toBe(keys[0]);
});

test("the same change an hour later gets a new key", async () => {
  vi.useFakeTimers();
  const changes = new UnansweredChanges();
  const send = vi.fn(async (_key?: string) => {
    throw new HttpClientError({ code: "offline", message: "No.", requestId: "" });
  });
  for (const minutes of [0, 40, 21]) {
    vi.advanceTimersByTime(minutes * 60_000);
    await changes.sendChange({ op: "todos.create", input: call }, send).catch(() => {});
  }
  vi.useRealTimers();
  const [first, soon, later] = send.mock.calls.map(([key]) => key);
  expect(soon).toBe(first);
  expect(later).not.toBe(first);
});
