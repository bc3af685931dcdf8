import { expect, test, vi } from "vitest";

vi.mock("electron", () => ({ net: {} }));
const { HttpClientError } = await import("./httpClient");
const { UnansweredChanges } = await import("./unansweredChanges");

const ok = { ok: true, data: {} } as const;
const at = (place: string, isPressedAgain = false) => ({ place, isPressedAgain });

type Outcome = "done" | "offline" | "server_error" | "conflict" | "unauthenticated";

/** Presses one after another. Answers under which key each was sent, numbered as they came up. */
async function keysOf(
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
    await changes.send({ op, input, form: place ? at(place) : undefined }, send).catch(() => {});
  }
  const known = [...new Set(keys)];
  return keys.map((key) => (key ? known.indexOf(key) + 1 : undefined));
}
const call = { title: "Call" };
const mail = { title: "Mail" };

test.each<[string, Parameters<typeof keysOf>[0], number[]]>([
  [
    "a clear answer ends it",
    [
      [call, "unauthenticated"],
      [call, "conflict"],
      [call, "done"],
    ],
    [1, 2, 3],
  ],
  [
    "an unclear one doesn't, nor does a refusal of the second try alone",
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
    "the same words are the same one anywhere",
    [
      [call, "offline", "home"],
      [call, "done", "todo"],
    ],
    [1, 1],
  ],
  [
    "other words are it in the same place, until one has read that it was made",
    [
      [call, "offline", "home"],
      [mail, "done", "todo"],
      [mail, "conflict", "home"],
      [mail, "done", "home"],
    ],
    [1, 2, 1, 3],
  ],
  [
    "others that no form sent are others",
    [
      [call, "offline"],
      [mail, "done"],
    ],
    [1, 2],
  ],
])("a change that is pressed again: %s", async (_, presses, keys) => {
  expect(await keysOf(presses)).toEqual(keys);
});

test("of several at the same time each is sent once, and known by its words alone", async () => {
  const changes = new UnansweredChanges();
  const keys: unknown[] = [];
  const press = (input: object, code?: "offline") =>
    changes
      .send({ op: "todos.create", input, form: at("home") }, async (key) => {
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

test("what comes to the same when it is done twice has no key, and another edit is no repetition", async () => {
  const edit = (name: string, version?: number) => ({ id: "1", name, version });
  const keys = (inputs: object[], op: string) =>
    keysOf(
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

test("what got through is a success to whoever presses again, and told to whoever did something else meanwhile", async () => {
  const press = async (isPressedAgain: boolean) => {
    const changes = new UnansweredChanges();
    const change = { op: "todos.create", input: call, form: at("home") };
    const lost = new HttpClientError({ code: "offline", message: "No.", requestId: "" });
    await changes.send(change, () => Promise.reject(lost)).catch(() => {});
    return changes.send({ ...change, form: at("home", isPressedAgain) }, async () => ({
      ...ok,
      wasDone: true,
    }));
  };
  expect(await press(true)).toMatchObject(ok);
  await expect(press(false)).rejects.toThrow("Your first try did get through");
});

test("what somebody else sends on this machine is his own, and takes nothing from the first", async () => {
  const changes = new UnansweredChanges();
  const keys: unknown[] = [];
  const press = async (userId: string, code?: "offline") => {
    const send = async (key?: string) => {
      keys.push(key);
      if (code) throw new HttpClientError({ code, message: "No.", requestId: "" });
      return ok;
    };
    await changes.send({ op: "todos.create", input: call, userId, form: at("home") }, send).catch(() => {});
  };
  await press("asha", "offline");
  await press("bina");
  await press("asha");
  expect(keys[1]).not.toBe(keys[0]);
  expect(keys[2]).toBe(keys[0]);
});

test("the same words an hour later are a second one", async () => {
  vi.useFakeTimers();
  const changes = new UnansweredChanges();
  const send = vi.fn(async (_key?: string) => {
    throw new HttpClientError({ code: "offline", message: "No.", requestId: "" });
  });
  for (const minutes of [0, 40, 21]) {
    vi.advanceTimersByTime(minutes * 60_000);
    await changes.send({ op: "todos.create", input: call }, send).catch(() => {});
  }
  vi.useRealTimers();
  const [first, soon, later] = send.mock.calls.map(([key]) => key);
  expect(soon).toBe(first);
  expect(later).not.toBe(first);
});
