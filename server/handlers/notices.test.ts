import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer({ accessTokenSeconds: 24 * 3600 });
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");
const chetan = await server.hire(asha.user, "Employee", "Chetan Das");

test("a notice is shown only to its audience, until the end of its last day", async () => {
  const firm = server.context.store.firm(asha.user.tenantId!, { id: null, now: server.context.clock.now });
  const manager = firm.find("roles", { name: "Manager" })!;
  firm.write("staff", { ...firm.get("staff", bina.user.id)!, roleId: manager.id });
  const [binasWindow, chetansWindow, ashasWindow] = await Promise.all(
    [bina, chetan, asha].map(({ accessToken }) => server.connectWindow(accessToken)),
  );
  const postNotice = (title: string, fields = {}) =>
    asha.call("notices.create", { title, body: "Please read.", expiresOn: "2027-01-05", ...fields });
  const listTitles = async ({ call }: typeof bina, history = false) =>
    (await call("notices.list", { history })).items.map(({ title }) => title);

  await expect(postNotice("Diwali lunch", { expiresOn: "2027-01-04" })).rejects.toThrow(
    "This day is in the past",
  );
  await postNotice("Pantry closed", { pinned: true });
  await postNotice("Bonus round", { audience: "managers" });
  const postToOwnTeam = () => postNotice("Audit plan", { audience: "teams", expiresOn: "2027-01-06" });
  await expect(postToOwnTeam()).rejects.toThrow("No colleague would see this notice");
  const member = firm.get("staff", bina.user.id)!;
  firm.write("staff", { ...member, employee: { ...member.employee!, reportingTo: asha.user.id } });
  const teamNotice = await postToOwnTeam();
  expect(teamNotice).toMatchObject({ postedBy: "Asha Rao", priority: "Normal" });
  expect(await listTitles(chetan)).toEqual(["Pantry closed"]);
  expect(await listTitles(bina)).toEqual(["Pantry closed", "Audit plan", "Bonus round"]);
  await expect.poll(() => binasWindow.receivedEvents("notify")).toHaveLength(3);
  await expect.poll(() => chetansWindow.receivedEvents("notify")).toHaveLength(1);
  expect(ashasWindow.receivedEvents("notify")).toEqual([]);

  // The day ends at midnight in India, 14.5 hours after the test's start at 9:30.
  server.advanceClock(14.4 * 3600);
  expect(await listTitles(asha)).toHaveLength(3);
  server.advanceClock(0.2 * 3600);
  expect(await listTitles(asha)).toEqual(["Audit plan"]);
  expect(await listTitles(asha, true)).toHaveLength(3);

  await expect(chetan.call("notices.delete", { id: teamNotice.id })).rejects.toThrow("forbidden");
  const grants = [{ module: "noticeManagement", action: "delete", scope: "own" as const }];
  await asha.call("roles.create", { name: "Reception", grants });
  const dev = await server.hire(asha.user, "Reception", "Dev Shah");
  expect(await listTitles(dev, true)).toEqual(["Pantry closed"]);
  await expect(dev.call("notices.delete", { id: teamNotice.id })).rejects.toThrow("right to delete");
  await asha.call("notices.delete", { id: teamNotice.id });
  expect(await listTitles(asha)).toEqual([]);
  for (const connection of [binasWindow, chetansWindow, ashasWindow]) connection.close();
});
