import { randomUUID } from "node:crypto";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { HELD_HEADER, type ListAnswer, withHeld } from "@/contract/heldLists";
import type { RpcSuccess } from "@/contract/rpc";
import type { Task } from "@/contract/tasks";

const CHANGES = Number(process.env.CHANGES ?? 60);

const server = await startTestServer({ accessTokenSeconds: 9_000_000 });
const { call, user, accessToken, client } = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(user, "Employee", "Bina Shah");
const chetan = await server.hire(user, "Employee", "Chetan Das");

/** The same seed gives the same changes. */
let seed = Number(process.env.SEED ?? 7);
function below(count: number): number {
  seed = (seed * 48_271) % 2_147_483_647;
  return seed % count;
}
const oneOf = <T>(values: readonly T[]): T => values[below(values.length)];

/** A window that is told only what has changed since it read its list before. */
function windowOf(token: string) {
  let held: Task[] = [];
  let list = "";
  const read = async (heldList: string) => {
    const headers = { authorization: `Bearer ${token}`, [HELD_HEADER]: heldList };
    const response = await fetch(`${server.address}/v1/tasks`, { headers });
    const answer = (await response.json()) as RpcSuccess<ListAnswer<Task>>;
    if (!answer.ok) return { items: [], told: undefined };
    return { ...answer.data, told: answer.told };
  };
  return async () => {
    const { items, told } = await read(list);
    held = told?.isSinceHeld ? withHeld(held, items) : (items as Task[]);
    list = told?.list ?? "";
    expect(held).toEqual((await read("")).items);
    return held;
  };
}

test("whoever is told only what has changed holds the same list as whoever reads it anew", async () => {
  const clients = await Promise.all(["Silk House", "Cotton House", "Wool House"].map((name) => client(name)));
  const people = [user.id, bina.user.id, chetan.user.id];
  const firm = server.desk.store.firm(user.tenantId!, { id: user.id, now: server.desk.clock.now });
  const fields = { clientId: clients[0].id, name: "GSTR-3B", startDate: "2027-02-01", assigneeIds: people };
  const { id: first } = await call("tasks.create", fields);
  const model = firm.need("tasks", first);
  firm.together(() => {
    for (let day = 0; day < 900; day++) {
      const startDate = new Date(Date.UTC(2027, 1, 1 + (day % 90))).toISOString().slice(0, 10);
      firm.write("tasks", {
        ...model,
        id: randomUUID(),
        startDate,
        clientId: oneOf(clients).id,
        assigneeIds: day % 9 ? people : [user.id],
      });
    }
  });
  const tasks = () => firm.list("tasks");
  const changes = {
    make: () =>
      call("tasks.create", {
        ...fields,
        clientId: oneOf(clients).id,
        startDate: `2027-0${2 + below(3)}-0${1 + below(9)}`,
      }),
    move: () =>
      call("tasks.updateStatus", {
        id: oneOf(tasks()).id,
        status: oneOf(["Pending", "In Progress", "On Hold"] as const),
      }),
    shift: async () =>
      void firm.edit("tasks", oneOf(tasks()).id, { startDate: `2027-0${2 + below(3)}-1${below(9)}` }),
    delete: () => call("tasks.delete", { id: oneOf(tasks()).id }),
    undo: async () => {
      const undone = () =>
        firm.together(() => {
          firm.edit("tasks", oneOf(tasks()).id, { name: "Undone" });
          firm.remove("tasks", oneOf(tasks()).id);
          expect(firm.list("tasks").length).toBeGreaterThan(0);
          throw new Error("undone");
        });
      expect(undone).toThrow("undone");
    },
    rename: () => call("clients.update", { id: oneOf(clients).id, businessName: `House ${below(1000)}` }),
    assign: () =>
      call("tasks.updateAssignment", {
        id: oneOf(tasks()).id,
        assigneeIds: oneOf([people, [user.id], [bina.user.id]]),
      }),
    hire: () => server.hire(user, "Employee", `Person ${below(1000)}`),
    sight: () => {
      const scope = oneOf(["own", "all", "team"] as const);
      const effect = below(5) ? "grant" : "revoke";
      return call("permissionOverrides.update", {
        id: bina.user.id,
        overrides: [
          { module: "task", action: "view", effect, ...(effect === "grant" && { scope }) },
        ] as never,
      });
    },
    day: async () => server.wait(below(3) * 3600),
  };
  const windows = [accessToken, bina.accessToken, chetan.accessToken].map(windowOf);
  const shown: Task[][] = [];
  for (let change = 0; change < CHANGES; change++) {
    const name = oneOf(
      Object.keys(changes).flatMap((key) => (key === "hire" || key === "day" ? [key] : [key, key, key])),
    ) as keyof typeof changes;
    await changes[name]();
    // Who doesn't look now is told of several changes at once.
    for (const [place, look] of windows.entries())
      if (below(3) || change === CHANGES - 1) shown[place] = await look();
  }
  const stored = server.desk.store.sql(`SELECT data FROM tasks WHERE deleted = 0`).all() as {
    data: string;
  }[];
  const [seen] = shown;
  expect(seen.length).toBe(stored.length);
  const byId = new Map(seen.map((task) => [task.id, task]));
  for (const { data } of stored) expect(byId.get(JSON.parse(data).id)).toMatchObject(JSON.parse(data));
}, 600_000);
