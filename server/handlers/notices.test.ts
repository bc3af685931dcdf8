import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer({ accessTokenSeconds: 24 * 3600 });
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");
const chetan = await server.hire(asha.user, "Employee", "Chetan Das");

test("a notice reaches whom it is meant for, through its last day", async () => {
  const records = server.context.store.firm(asha.user.tenantId!, { id: null, now: server.context.clock.now });
  const manager = records.find("roles", { name: "Manager" })!;
  records.write("staff", { ...records.get("staff", bina.user.id)!, roleId: manager.id });
  const [binas, chetans, ashas] = await Promise.all(
    [bina, chetan, asha].map(({ accessToken }) => server.connectWindow(accessToken)),
  );
  const post = (title: string, more = {}) =>
    asha.call("notices.create", { title, body: "Please read.", expiresOn: "2027-01-05", ...more });
  const titles = async ({ call }: typeof bina, history = false) =>
    (await call("notices.list", { history })).items.map(({ title }) => title);

  await expect(post("Diwali lunch", { expiresOn: "2027-01-04" })).rejects.toThrow("This day is over");
  await post("Pantry closed", { pinned: true });
  await post("Bonus round", { audience: "managers" });
  const postToTeam = () => post("Audit plan", { audience: "teams", expiresOn: "2027-01-06" });
  await expect(postToTeam()).rejects.toThrow("None of your colleagues would see this");
  const member = records.get("staff", bina.user.id)!;
  records.write("staff", { ...member, employee: { ...member.employee!, reportingTo: asha.user.id } });
  const team = await postToTeam();
  expect(team).toMatchObject({ postedBy: "Asha Rao", priority: "Normal" });
  expect(await titles(chetan)).toEqual(["Pantry closed"]);
  expect(await titles(bina)).toEqual(["Pantry closed", "Audit plan", "Bonus round"]);
  await expect.poll(() => binas.receivedEvents("notify")).toHaveLength(3);
  await expect.poll(() => chetans.receivedEvents("notify")).toHaveLength(1);
  expect(ashas.receivedEvents("notify")).toEqual([]);

  // The day ends in India, not in Greenwich: 14.5 hours after 9:30 in the morning.
  server.advanceClock(14.4 * 3600);
  expect(await titles(asha)).toHaveLength(3);
  server.advanceClock(0.2 * 3600);
  expect(await titles(asha)).toEqual(["Audit plan"]);
  expect(await titles(asha, true)).toHaveLength(3);

  await expect(chetan.call("notices.delete", { id: team.id })).rejects.toThrow("forbidden");
  const grants = [{ module: "noticeManagement", action: "delete", scope: "own" as const }];
  await asha.call("roles.create", { name: "Reception", grants });
  const dev = await server.hire(asha.user, "Reception", "Dev Shah");
  expect(await titles(dev, true)).toEqual(["Pantry closed"]);
  await expect(dev.call("notices.delete", { id: team.id })).rejects.toThrow("right to delete");
  await asha.call("notices.delete", { id: team.id });
  expect(await titles(asha)).toEqual([]);
  for (const connection of [binas, chetans, ashas]) connection.close();
});
