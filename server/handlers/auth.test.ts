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
const requestCode = (identifier: string, deviceId = DEVICE_ID) =>
  server.callAs()("auth.requestOtp", {
    identifierKind: identifier.includes("@") ? "email" : "mobile",
    identifier,
    deviceId,
  });
const verifyCode = (challengeId: string, code: string, deviceId = DEVICE_ID) =>
  server.callAs()("auth.verifyOtp", { challengeId, code, deviceId });

test("a code works once, on its device, for ten minutes and five tries, until another one is requested", async () => {
  const otherDeviceId = "16fd2706-8baf-433b-82eb-8c7fada847da";
  const wrongCodeFor = (code: string) => (code === "000000" ? "111111" : "000000");

  const first = await requestCode(` ${EMAIL} `);
  const firstCode = server.lastCode();
  expect(first.maskedIdentifier).not.toContain("asha");
  await expect(verifyCode(first.challengeId, firstCode, otherDeviceId)).rejects.toMatchObject(
    refused("validation_failed"),
  );
  const second = await requestCode(EMAIL);
  const code = server.lastCode();
  await expect(verifyCode(first.challengeId, firstCode)).rejects.toMatchObject(
    refused("validation_failed", "no longer"),
  );
  await expect(verifyCode(second.challengeId, wrongCodeFor(code))).rejects.toMatchObject(
    refused("validation_failed", "isn't right"),
  );
  expect((await verifyCode(second.challengeId, code)).user).toMatchObject({
    orgName: "Rao & Co.",
    perms: ["*:*:all"],
  });
  await expect(verifyCode(second.challengeId, code)).rejects.toMatchObject(refused("validation_failed"));

  const third = await requestCode(EMAIL);
  const thirdCode = server.lastCode();
  for (let i = 0; i < 5; i++) await verifyCode(third.challengeId, wrongCodeFor(thirdCode)).catch(() => {});
  await expect(verifyCode(third.challengeId, thirdCode)).rejects.toMatchObject(
    refused("validation_failed", "no longer"),
  );

  server.advanceClock(600);
  const late = await requestCode(EMAIL);
  const lateCode = server.lastCode();
  server.advanceClock(601);
  await expect(verifyCode(late.challengeId, lateCode)).rejects.toMatchObject(
    refused("validation_failed", "no longer"),
  );
});

test("unknown devices share a limit for codes and wrong tries, which doesn't affect known devices", async () => {
  const requestFromUnknownDevices = async () => {
    const requests = Array.from({ length: 11 }, async () => {
      const deviceId = randomUUID();
      const { challengeId } = await requestCode(EMAIL, deviceId);
      return () => verifyCode(challengeId, "000000", deviceId);
    });
    const answers = await Promise.allSettled(requests);
    expect(answers.filter(({ status }) => status === "rejected")).toMatchObject([
      { reason: refused("rate_limited", "device on which you have signed in") },
    ]);
    await server.signIn(EMAIL);
    return answers.flatMap((answer) => (answer.status === "fulfilled" ? answer.value : []));
  };
  await server.signIn(EMAIL);
  const attempts = await requestFromUnknownDevices();
  for (const tryWrongCode of attempts) for (let i = 0; i < 5; i++) await tryWrongCode().catch(() => {});
  server.advanceClock(601);
  await expect(requestCode(EMAIL, randomUUID())).rejects.toMatchObject(
    refused("rate_limited", "codes were requested"),
  );
  server.advanceClock(3600);
  await expect(requestCode(EMAIL, randomUUID())).rejects.toMatchObject(
    refused("rate_limited", "wrong codes"),
  );
  await server.signIn(EMAIL);

  server.advanceClock(24 * 3600);
  const [first, ...others] = await requestFromUnknownDevices();
  await expect(first()).rejects.toMatchObject(refused("validation_failed", "isn't right"));
  expect(others).toHaveLength(9);
  server.advanceClock(3600);
  await requestFromUnknownDevices();
  server.advanceClock(601);
});

test("a device can request only some codes in ten minutes, and unknown addresses and numbers get none", async () => {
  for (let i = 0; i < 5; i++) await requestCode(EMAIL);
  await expect(requestCode(EMAIL)).rejects.toMatchObject({
    status: 429,
    error: { code: "rate_limited", retryAfterSeconds: expect.any(Number) },
  });
  server.advanceClock(600);
  await requestCode(EMAIL);
  await expect(requestCode("nobody@rao.example")).rejects.toMatchObject(
    refused("not_found", "No user is registered"),
  );
  await expect(
    server.callAs()("auth.requestOtp", {
      identifierKind: "email",
      identifier: "rao.example",
      deviceId: DEVICE_ID,
    }),
  ).rejects.toMatchObject(refused("not_found", "e-mail address"));
  await expect(requestCode("98200 12345")).rejects.toMatchObject(refused("not_found", "mobile number"));
});

/** The codes in the last mails, with their recipients and the firms that they are for. */
const sentCodes = (count: number) =>
  server.lastMessages(count).map((message) => {
    const [, to, code, firm] = message.match(/^To: (.*)\nSubject: (\d{6}) is your Kavlo code for (.*)$/m)!;
    return { to, code, firm };
  });

test("a mobile number's first code is sent by e-mail, because a colleague may have entered a wrong number", async () => {
  const owner = await server.signIn(EMAIL);
  const mira = await server.hire(owner.user, "Employee", "Mira Mehta");
  const mobile = "+919845020147";
  await server.callAs(owner.accessToken)("team.update", { id: mira.user.id, mobile });
  const first = await requestCode(mobile);
  expect(first.maskedIdentifier).toMatch(/@staff.example$/);
  expect(sentCodes(1)).toMatchObject([{ to: mira.email, firm: "Rao & Co." }]);
  expect((await verifyCode(first.challengeId, server.lastCode())).user.id).toBe(mira.user.id);
  expect((await requestCode(mobile)).maskedIdentifier).toBe("+91••••••0147");
  expect(sentCodes(1)).toMatchObject([{ to: mobile }]);
});

test("if several firms add a person, the entered code chooses the firm, and others can't add them until they leave", async () => {
  const email = "chetan@das.example";
  const first = await server.openFirm("First & Co.", "owner@first.example");
  const second = await server.openFirm("Second & Co.", "owner@second.example");
  const third = await server.openFirm("Third & Co.", "owner@third.example");
  const addStaff = ({ call }: typeof first) => call("team.addStaff", { email, displayName: "Chetan Das" });
  const [atFirst, atSecond] = [await addStaff(first), await addStaff(second)];
  const { challengeId } = await requestCode(email);
  const codes = sentCodes(2);
  expect(codes.map(({ to, firm }) => [to, firm]).sort()).toEqual([
    [email, "First & Co."],
    [email, "Second & Co."],
  ]);
  const { code } = codes.find(({ firm }) => firm === "Second & Co.")!;
  expect((await verifyCode(challengeId, code)).user.id).toBe(atSecond.id);
  expect((await server.signIn(email)).user.id).toBe(atSecond.id);

  await expect(addStaff(third)).rejects.toMatchObject(refused("validation_failed", "another firm"));
  const staffId = { id: atFirst.id };
  await first.call("team.deactivate", staffId);
  await expect(first.call("team.reactivate", staffId)).rejects.toMatchObject(
    refused("conflict", "Another user now signs in with chetan@das.example"),
  );
  await second.call("team.deactivate", { id: atSecond.id });
  await first.call("team.reactivate", staffId);
  await addStaff(third);
  await requestCode(email);
  expect(sentCodes(2).map(({ firm }) => firm)).toEqual(
    expect.arrayContaining(["First & Co.", "Third & Co."]),
  );
});

test("codes are sent to a mobile number once a single person has confirmed it, also if others enter it later", async () => {
  const mobile = "+919845020148";
  const owner = await server.signIn(EMAIL);
  const other = await server.openFirm("Other & Co.", "owner@other.example");
  const [mira, tara] = [
    await server.hire(owner.user, "Employee", "Mira Mehta"),
    await server.hire(other.user, "Employee", "Tara Taker"),
  ];
  await server.callAs(owner.accessToken)("team.update", { id: mira.user.id, mobile });
  await other.call("team.update", { id: tara.user.id, mobile });
  const signInToFirm = async (count: number, firm: string) => {
    const { challengeId } = await requestCode(mobile);
    const sent = sentCodes(count);
    const { code } = sent.find((each) => each.firm === firm)!;
    return { sent: sent.map(({ to }) => to).sort(), id: (await verifyCode(challengeId, code)).user.id };
  };
  const byMail = [mira.email, tara.email].sort();
  expect(await signInToFirm(2, "Other & Co.")).toEqual({ id: tara.user.id, sent: byMail });
  expect(await signInToFirm(2, "Rao & Co.")).toEqual({ id: mira.user.id, sent: byMail });
  expect(await signInToFirm(2, "Rao & Co.")).toEqual({ id: mira.user.id, sent: byMail });
  await other.call("team.update", { id: tara.user.id, mobile: null });
  const miraSignIn = { id: mira.user.id, sent: [mobile] };
  expect(await signInToFirm(1, "Rao & Co.")).toEqual(miraSignIn);
  await other.call("team.update", { id: tara.user.id, mobile });
  expect(await signInToFirm(1, "Rao & Co.")).toEqual(miraSignIn);
});

async function register(firmName: string, email: string, mobile?: string) {
  const device = { email, deviceId: DEVICE_ID };
  const { challengeId } = await server.callAs()("organizations.registerRequestOtp", device);
  const details = { ...device, firmName, name: "Nina Sharma", mobile, challengeId, code: server.lastCode() };
  return server.callAs()("organizations.registerVerify", details);
}

test("staff of an approved firm can still sign in if an unapproved firm uses their address or number", async () => {
  const [email, mobile] = ["nina@sharma.example", "+919845020149"];
  const owner = await server.signIn(EMAIL);
  const call = server.callAs(owner.accessToken);
  const mira = await server.hire(owner.user, "Employee", "Mira Mehta");
  await call("team.update", { id: mira.user.id, mobile });
  const { user } = await register("Sharma & Co.", email, mobile);
  expect((await requestCode(mobile)).maskedIdentifier).toMatch(/@staff.example$/);
  expect(sentCodes(1)).toMatchObject([{ to: mira.email, firm: "Rao & Co." }]);

  // Nina gets a code for each firm until she enters the one of the approved firm.
  const { id } = await call("team.addStaff", { email, displayName: "Nina Sharma" });
  const signInToFirm = async (firm: string) => {
    const { challengeId } = await requestCode(email);
    const { code } = sentCodes(2).find((each) => each.firm === firm)!;
    return (await verifyCode(challengeId, code)).user.id;
  };
  expect(await signInToFirm("Sharma & Co.")).toBe(user.id);
  const linkedFirms = server.lastMessages(2).map((mail) => /you work at (.*?)\./.exec(mail)?.[1]);
  expect(linkedFirms.sort()).toEqual(["Rao & Co", undefined]);
  await expect(register("Another & Co.", email)).rejects.toMatchObject(refused("conflict"));
  expect(await signInToFirm("Rao & Co.")).toBe(id);
  expect((await server.signIn(email)).user.id).toBe(id);
  expect(sentCodes(1)).toMatchObject([{ firm: "Rao & Co." }]);
});

test("an old refresh token works until a minute after the new one is used, and later ends the session", async () => {
  const refresh = (token: string) => server.callAs()("auth.refresh", { refreshToken: token });
  // The status isn't 401, because the app would refresh the token again.
  const ended = { status: 400, error: { code: "unauthenticated" } };
  const expectSessionEnded = async ({ accessToken, refreshToken }: Awaited<ReturnType<typeof refresh>>) => {
    await expect(server.callAs(accessToken)("auth.me", {})).rejects.toMatchObject({ status: 401 });
    await expect(refresh(refreshToken)).rejects.toMatchObject(ended);
  };
  const { refreshToken } = await server.signIn(EMAIL);
  await refresh(refreshToken);
  // The answer got lost, and the app was offline for hours.
  server.advanceClock(5 * 60 * 60);
  const third = await refresh(refreshToken);
  // The first request arrives late, after the device has received the answer to the second one.
  await refresh(refreshToken);
  server.advanceClock(61);
  const fourth = await refresh(third.refreshToken);
  // Signing out with a token that was just replaced ends the whole session.
  await server.callAs()("auth.logout", { refreshToken: third.refreshToken });
  await expectSessionEnded(fourth);

  const [other, stolen] = [await server.signIn(EMAIL), await server.signIn(EMAIL)];
  const thief = await refresh((await refresh(stolen.refreshToken)).refreshToken);
  server.advanceClock(61);
  await expect(refresh(stolen.refreshToken)).rejects.toMatchObject(ended);
  await expectSessionEnded(thief);
  await refresh(other.refreshToken);
});

test("deactivated staff can't refresh their tokens or request codes", async () => {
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
  await expect(requestCode(email)).rejects.toMatchObject(refused("forbidden", "deactivated"));
});

test("a trusted device stays signed in until 30 days after its last use, and any other for 12 hours", async () => {
  const day = 24 * 60 * 60;
  const refresh = (token: string) => server.callAs()("auth.refresh", { refreshToken: token });
  const { challengeId } = await requestCode(EMAIL);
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

test("a new firm has no access until it's approved, and starts with default roles and settings", async () => {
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

  // The sign-in screen adds the country code even if the user has typed it too.
  expect((await server.signIn("+91+91 98200 12345")).user.id).toBe(user.id);

  // Another administrator's window still shows the firm as pending.
  for (const operation of ["platformAdmin.rejectTenant", "platformAdmin.deleteTenant"] as const) {
    await expect(administrator(operation, { id })).rejects.toMatchObject(
      refused("conflict", "already approved"),
    );
  }
  const { server: records } = server.context.store;
  records.write("firms", { ...records.get("firms", id)!, status: "suspended" });
  // If the first answer got lost, the administrator deletes the firm again.
  for (const _ of [1, 2]) await administrator("platformAdmin.deleteTenant", { id });
  await expect(call("auth.me", {})).rejects.toMatchObject({ status: 401 });
  await registerNew();
});

test("ten registration codes an hour can be requested from one network, and a thousand in total", async () => {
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
