import { randomUUID } from "node:crypto";
import { ADMINISTRATOR_EMAIL, DEVICE_ID, startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { operationRegistry } from "@/contract/registry";

const EMAIL = "asha@rao.example";
const server = await startTestServer();
await server.openFirm("Rao & Co.", EMAIL.toUpperCase());

const refused = (code: string, message: RegExp | string = "") => ({
  error: expect.objectContaining({ code, message: expect.stringMatching(message) }),
});
const request = (identifier: string, deviceId = DEVICE_ID) =>
  server.callAs()("auth.requestOtp", {
    identifierKind: identifier.includes("@") ? "email" : "mobile",
    identifier,
    deviceId,
  });
const verify = (challengeId: string, code: string, deviceId = DEVICE_ID) =>
  server.callAs()("auth.verifyOtp", { challengeId, code, deviceId });

test("a code works once, on its device, within ten minutes, with five tries, until the next one", async () => {
  const other = "16fd2706-8baf-433b-82eb-8c7fada847da";
  const wrongFor = (code: string) => (code === "000000" ? "111111" : "000000");

  const first = await request(` ${EMAIL} `);
  const firstCode = server.lastCode();
  expect(first.maskedIdentifier).not.toContain("asha");
  await expect(verify(first.challengeId, firstCode, other)).rejects.toMatchObject(
    refused("validation_failed"),
  );
  const second = await request(EMAIL);
  const code = server.lastCode();
  await expect(verify(first.challengeId, firstCode)).rejects.toMatchObject(
    refused("validation_failed", "no longer"),
  );
  await expect(verify(second.challengeId, wrongFor(code))).rejects.toMatchObject(
    refused("validation_failed", "isn't right"),
  );
  expect((await verify(second.challengeId, code)).user).toMatchObject({
    orgName: "Rao & Co.",
    perms: ["*:*:all"],
  });
  await expect(verify(second.challengeId, code)).rejects.toMatchObject(refused("validation_failed"));

  const third = await request(EMAIL);
  const thirdCode = server.lastCode();
  for (let i = 0; i < 5; i++) await verify(third.challengeId, wrongFor(thirdCode)).catch(() => {});
  await expect(verify(third.challengeId, thirdCode)).rejects.toMatchObject(
    refused("validation_failed", "no longer"),
  );

  server.advanceClock(600);
  const late = await request(EMAIL);
  const lateCode = server.lastCode();
  server.advanceClock(601);
  await expect(verify(late.challengeId, lateCode)).rejects.toMatchObject(
    refused("validation_failed", "no longer"),
  );
});

test("strangers have ten codes an hour and fifty guesses a day, and keep nobody out who was here before", async () => {
  const asStrangers = async () => {
    const asked = Array.from({ length: 11 }, async () => {
      const deviceId = randomUUID();
      const { challengeId } = await request(EMAIL, deviceId);
      return () => verify(challengeId, "000000", deviceId);
    });
    const answers = await Promise.allSettled(asked);
    expect(answers.filter(({ status }) => status === "rejected")).toMatchObject([
      { reason: refused("rate_limited", "device on which you have signed in") },
    ]);
    await server.signIn(EMAIL);
    return answers.flatMap((answer) => (answer.status === "fulfilled" ? answer.value : []));
  };
  await server.signIn(EMAIL);
  const guesses = await asStrangers();
  for (const guess of guesses) for (let i = 0; i < 5; i++) await guess().catch(() => {});
  server.advanceClock(601);
  await expect(request(EMAIL, randomUUID())).rejects.toMatchObject(refused("rate_limited", "asked for"));
  server.advanceClock(3600);
  await expect(request(EMAIL, randomUUID())).rejects.toMatchObject(refused("rate_limited", "wrong codes"));
  await server.signIn(EMAIL);

  server.advanceClock(24 * 3600);
  const [first, ...others] = await asStrangers();
  await expect(first()).rejects.toMatchObject(refused("validation_failed", "isn't right"));
  expect(others).toHaveLength(9);
  server.advanceClock(3600);
  await asStrangers();
  server.advanceClock(601);
});

test("codes are refused by a budget, and to strangers", async () => {
  for (let i = 0; i < 5; i++) await request(EMAIL);
  await expect(request(EMAIL)).rejects.toMatchObject({
    status: 429,
    error: { code: "rate_limited", retryAfterSeconds: expect.any(Number) },
  });
  server.advanceClock(600);
  await request(EMAIL);
  await expect(request("nobody@rao.example")).rejects.toMatchObject(
    refused("not_found", "Nobody is registered"),
  );
  await expect(
    server.callAs()("auth.requestOtp", {
      identifierKind: "email",
      identifier: "rao.example",
      deviceId: DEVICE_ID,
    }),
  ).rejects.toMatchObject(refused("not_found", "e-mail address"));
  await expect(request("98200 12345")).rejects.toMatchObject(refused("not_found", "mobile number"));
});

/** The codes that were just sent, by where they went and which firm they name. */
const sentCodes = (count: number) =>
  server.lastMessages(count).map((message) => {
    const [, to, code, firm] = message.match(/^To: (.*)\nSubject: (\d{6}) is your Kavlo code for (.*)$/m)!;
    return { to, code, firm };
  });

test("the first code for a number goes to the member's e-mail address: who wrote it there may have it himself", async () => {
  const owner = await server.signIn(EMAIL);
  const mira = await server.hire(owner.user, "Employee", "Mira Mehta");
  const mobile = "+919845020147";
  await server.callAs(owner.accessToken)("team.update", { id: mira.user.id, mobile });
  const first = await request(mobile);
  expect(first.maskedIdentifier).toMatch(/@staff.example$/);
  expect(sentCodes(1)).toMatchObject([{ to: mira.email, firm: "Rao & Co." }]);
  expect((await verify(first.challengeId, server.lastCode())).user.id).toBe(mira.user.id);
  expect((await request(mobile)).maskedIdentifier).toBe("+91••••••0147");
  expect(sentCodes(1)).toMatchObject([{ to: mobile }]);
});

test("where several firms enter one person, the code that he types decides, and he is theirs until he leaves", async () => {
  const email = "chetan@das.example";
  const first = await server.openFirm("First & Co.", "owner@first.example");
  const second = await server.openFirm("Second & Co.", "owner@second.example");
  const third = await server.openFirm("Third & Co.", "owner@third.example");
  const hire = ({ call }: typeof first) => call("team.addStaff", { email, displayName: "Chetan Das" });
  const [atFirst, atSecond] = [await hire(first), await hire(second)];
  const { challengeId } = await request(email);
  const codes = sentCodes(2);
  expect(codes.map(({ to, firm }) => [to, firm]).sort()).toEqual([
    [email, "First & Co."],
    [email, "Second & Co."],
  ]);
  const { code } = codes.find(({ firm }) => firm === "Second & Co.")!;
  expect((await verify(challengeId, code)).user.id).toBe(atSecond.id);
  expect((await server.signIn(email)).user.id).toBe(atSecond.id);

  await expect(hire(third)).rejects.toMatchObject(refused("validation_failed", "another firm"));
  const again = { id: atFirst.id };
  await first.call("team.deactivate", again);
  await expect(first.call("team.reactivate", again)).rejects.toMatchObject(
    refused("conflict", "Somebody else signs in with chetan@das.example"),
  );
  await second.call("team.deactivate", { id: atSecond.id });
  await first.call("team.reactivate", again);
  await hire(third);
  await request(email);
  expect(sentCodes(2).map(({ firm }) => firm)).toEqual(
    expect.arrayContaining(["First & Co.", "Third & Co."]),
  );
});

test("a number's codes go to it once it is one person's, and then it stays his, whatever others say", async () => {
  const mobile = "+919845020148";
  const owner = await server.signIn(EMAIL);
  const other = await server.openFirm("Other & Co.", "owner@other.example");
  const [mira, taker] = [
    await server.hire(owner.user, "Employee", "Mira Mehta"),
    await server.hire(other.user, "Employee", "Tara Taker"),
  ];
  await server.callAs(owner.accessToken)("team.update", { id: mira.user.id, mobile });
  await other.call("team.update", { id: taker.user.id, mobile });
  const enter = async (count: number, firm: string) => {
    const { challengeId } = await request(mobile);
    const sent = sentCodes(count);
    const { code } = sent.find((each) => each.firm === firm)!;
    return { sent: sent.map(({ to }) => to).sort(), id: (await verify(challengeId, code)).user.id };
  };
  const byMail = [mira.email, taker.email].sort();
  expect(await enter(2, "Other & Co.")).toEqual({ id: taker.user.id, sent: byMail });
  expect(await enter(2, "Rao & Co.")).toEqual({ id: mira.user.id, sent: byMail });
  expect(await enter(2, "Rao & Co.")).toEqual({ id: mira.user.id, sent: byMail });
  await other.call("team.update", { id: taker.user.id, mobile: null });
  const hers = { id: mira.user.id, sent: [mobile] };
  expect(await enter(1, "Rao & Co.")).toEqual(hers);
  await other.call("team.update", { id: taker.user.id, mobile });
  expect(await enter(1, "Rao & Co.")).toEqual(hers);
});

async function register(firmName: string, email: string, mobile?: string) {
  const device = { email, deviceId: DEVICE_ID };
  const { challengeId } = await server.callAs()("organizations.registerRequestOtp", device);
  const details = { ...device, firmName, name: "Nina Sharma", mobile, challengeId, code: server.lastCode() };
  return server.callAs()("organizations.registerVerify", details);
}

test("a firm that isn't approved takes no address or number from one that is", async () => {
  const [email, mobile] = ["nina@sharma.example", "+919845020149"];
  const owner = await server.signIn(EMAIL);
  const call = server.callAs(owner.accessToken);
  const mira = await server.hire(owner.user, "Employee", "Mira Mehta");
  await call("team.update", { id: mira.user.id, mobile });
  const { user } = await register("Sharma & Co.", email, mobile);
  expect((await request(mobile)).maskedIdentifier).toMatch(/@staff.example$/);
  expect(sentCodes(1)).toMatchObject([{ to: mira.email, firm: "Rao & Co." }]);

  // She has meant the firm that adds her now, and gets a code for each until she enters this one's.
  const { id } = await call("team.addStaff", { email, displayName: "Nina Sharma" });
  const enter = async (firm: string) => {
    const { challengeId } = await request(email);
    const { code } = sentCodes(2).find((each) => each.firm === firm)!;
    return (await verify(challengeId, code)).user.id;
  };
  expect(await enter("Sharma & Co.")).toBe(user.id);
  const ties = server.lastMessages(2).map((mail) => /ties your address to (.*?)\./.exec(mail)?.[1]);
  expect(ties.sort()).toEqual(["Rao & Co", undefined]);
  await expect(register("Another & Co.", email)).rejects.toMatchObject(refused("conflict"));
  expect(await enter("Rao & Co.")).toBe(id);
  expect((await server.signIn(email)).user.id).toBe(id);
  expect(sentCodes(1)).toMatchObject([{ firm: "Rao & Co." }]);
});

test("a refresh token holds until its successor is used, and ends its sign-in when it comes later than a minute after that", async () => {
  const refresh = (token: string) => server.callAs()("auth.refresh", { refreshToken: token });
  // Not 401: that would make the client refresh once more.
  const ended = { status: 400, error: { code: "unauthenticated" } };
  const isOver = async ({ accessToken, refreshToken }: Awaited<ReturnType<typeof refresh>>) => {
    await expect(server.callAs(accessToken)("auth.me", {})).rejects.toMatchObject({ status: 401 });
    await expect(refresh(refreshToken)).rejects.toMatchObject(ended);
  };
  const { refreshToken } = await server.signIn(EMAIL);
  await refresh(refreshToken);
  // The answer got lost, and the line was down for hours.
  server.advanceClock(5 * 60 * 60);
  const third = await refresh(refreshToken);
  // The first try was held up on the line, and arrives after the second, whose answer the device has.
  await refresh(refreshToken);
  server.advanceClock(61);
  const fourth = await refresh(third.refreshToken);
  // Signing out with the token just replaced ends the whole sign-in.
  await server.callAs()("auth.logout", { refreshToken: third.refreshToken });
  await isOver(fourth);

  const [other, stolen] = [await server.signIn(EMAIL), await server.signIn(EMAIL)];
  const thief = await refresh((await refresh(stolen.refreshToken)).refreshToken);
  server.advanceClock(61);
  await expect(refresh(stolen.refreshToken)).rejects.toMatchObject(ended);
  await isOver(thief);
  await refresh(other.refreshToken);
});

test("whoever is deactivated can't refresh, so that his window closes the firm's data", async () => {
  const owner = await server.signIn(EMAIL);
  const { user, email } = await server.hire(owner.user, "Employee", "Bina Shah");
  const { refreshToken } = await server.signIn(email);
  const firm = server.context.store.firm(user.tenantId!, {
    id: owner.user.id,
    now: server.context.clock.now,
  });
  firm.write("staff", { ...firm.get("staff", user.id)!, status: "suspended" });
  await expect(server.callAs()("auth.refresh", { refreshToken })).rejects.toMatchObject(
    refused("unauthenticated"),
  );
  await expect(request(email)).rejects.toMatchObject(refused("forbidden", "deactivated"));
});

test("a trusted device stays signed in for 30 days after its last use, any other for 12 hours", async () => {
  const day = 24 * 60 * 60;
  const refresh = (token: string) => server.callAs()("auth.refresh", { refreshToken: token });
  const { challengeId } = await request(EMAIL);
  const guest = await server.callAs()("auth.verifyOtp", {
    challengeId,
    code: server.lastCode(),
    deviceId: DEVICE_ID,
    trustDevice: false,
  });
  const trusted = await server.signIn(EMAIL);

  server.advanceClock(day / 2 - 60);
  const later = await refresh(guest.refreshToken);
  server.advanceClock(61);
  await expect(refresh(later.refreshToken)).rejects.toMatchObject(refused("unauthenticated"));
  server.advanceClock(29 * day);
  const kept = await refresh(trusted.refreshToken);
  server.advanceClock(29 * day);
  await refresh(kept.refreshToken);
});

test("a new firm waits for its review, and starts with what its screens need", async () => {
  const email = "new@firm.example";
  const registerNew = () => register("Sharma Rao LLP", email, "098200 12345");
  const { accessToken, user } = await registerNew();
  const call = server.callAs(accessToken);
  expect(user).toMatchObject({ tenantStatus: "pending_approval", initials: "NS" });
  await expect(call("settings.list", {})).rejects.toMatchObject(refused("forbidden"));
  await expect(call("platformAdmin.listTenants", {})).rejects.toMatchObject(refused("forbidden"));
  await expect(registerNew()).rejects.toMatchObject(refused("conflict"));

  const administrator = server.callAs((await server.signIn(ADMINISTRATOR_EMAIL)).accessToken);
  const pending = await administrator("platformAdmin.listTenants", { status: "pending_approval" });
  expect(pending.items[0]).toMatchObject({ firmName: "Sharma Rao LLP", ownerMobile: "+919820012345" });
  const id = user.tenantId!;
  await administrator("platformAdmin.rejectTenant", { id, reason: "Unknown" });
  expect(await call("auth.me", {})).toMatchObject({ tenantStatus: "rejected" });
  await administrator("platformAdmin.approveTenant", { id });
  expect((await call("roles.list", {})).map(({ name }) => name)).toEqual([
    "Admin",
    "Manager",
    "Employee",
    "Articleship Trainee",
  ]);
  expect(await call("settings.list", {})).toMatchObject({ genders: ["Male", "Female", "Other"] });

  // The sign-in screen puts its country code in front of what was typed.
  expect((await server.signIn("+91+91 98200 12345")).user.id).toBe(user.id);

  // Another administrator still sees the firm as pending.
  for (const late of ["platformAdmin.rejectTenant", "platformAdmin.deleteTenant"] as const) {
    await expect(administrator(late, { id })).rejects.toMatchObject(
      refused("conflict", "approved meanwhile"),
    );
  }
  const { server: records } = server.context.store;
  records.write("firms", { ...records.get("firms", id)!, status: "suspended" });
  // Whose answer got lost asks once more.
  for (const _ of [1, 2]) await administrator("platformAdmin.deleteTenant", { id });
  await expect(call("auth.me", {})).rejects.toMatchObject({ status: 401 });
  await registerNew();
});

test("registration, which writes to any address, takes ten an hour from one network and a thousand from all", async () => {
  server.advanceClock(3600);
  const { path } = operationRegistry.get("organizations.registerRequestOtp")!;
  const register = async (network: string) => {
    const response = await fetch(server.address + path, {
      method: "POST",
      headers: { "content-type": "application/json", "x-forwarded-for": `10.0.0.1, ${network}` },
      body: JSON.stringify({ email: `${randomUUID()}@new.example`, deviceId: randomUUID() }),
    });
    return response.status;
  };
  for (let i = 0; i < 10; i++) expect(await register("203.0.113.7")).toBe(200);
  expect(await register("203.0.113.7")).toBe(429);
  expect(await register("203.0.113.8")).toBe(200);

  const { server: records } = server.context.store;
  const [sent] = records.list("signInCodes", { purpose: "register" });
  records.runInTransaction(() => {
    for (let i = 0; i < 988; i++) records.write("signInCodes", { ...sent, id: randomUUID() });
  });
  expect(await register("203.0.113.9")).toBe(200);
  expect(await register("203.0.113.10")).toBe(429);
  await server.signIn(EMAIL);
  server.advanceClock(3600);
  expect(await register("203.0.113.7")).toBe(200);
});
