import { randomUUID } from "node:crypto";
import type { Client } from "@/contract/clients";
import type { Demo } from "./demoFirm";

/** How many days ago the passwords were changed last, in turn. */
const AGES = [3, 47, 12, 95, 25, 8, 210, 33, 71, 20, 130, 58, 5, 64, 40];
const KEEPERS = ["Nisha Kulkarni", "Tanvi Menon", "Ananya Prabhu"];
const REMARKS = [
  ({ contactName }: Client) => `OTP goes to ${contactName}`,
  () => undefined,
  () => "Locked after three wrong tries",
  () => undefined,
  () => "Change it before 31 January",
  () => undefined,
  () => undefined,
];

/** What clients have let the firm in with, portal by portal. */
export function fillClientPasswords({ context, records, as, at, day }: Demo): void {
  // Two that not every practice needs.
  const since = { createdAt: at(-400, "10:00"), updatedAt: at(-400, "10:00") };
  for (const portal of [
    { name: "Customs ICEGATE", link: "https://www.icegate.gov.in" },
    { name: "Property Tax" },
  ]) {
    if (records.find("passwordMasters", { name: portal.name })) continue;
    records.write("passwordMasters", { ...portal, ...since, id: randomUUID(), isDefault: false });
  }
  const portals = new Map(records.list("passwordMasters").map((portal) => [portal.name, portal]));

  let count = 0;
  for (const [number, client] of records.list("clients").entries()) {
    // Some keep their passwords to themselves.
    if (number % 5 > 2) continue;
    const { id: clientId, businessName, businessEntity, pan, gstin, email, city = "" } = client;
    const [word] = businessName.toLowerCase().split(" ");
    const logins: [portal: string, username: string | undefined | false][] = [
      ["GST Portal", gstin && `${word}_${city.toLowerCase()}`],
      ["Income Tax e-Filing", pan],
      ["MCA V3", businessEntity?.includes("Compan") && email],
      ["TRACES", client.tan],
      ["Customs ICEGATE", client.iecNumber && `${word}.exim`],
      ["Property Tax", number % 25 === 6 && `PT/04/2${2000 + number}`],
    ];
    for (const [index, [name, username]] of logins.entries()) {
      const portal = portals.get(name);
      if (!portal || !username) continue;
      count += 1;
      const days = AGES[count % AGES.length];
      const createdAt = new Date(Date.parse(client.createdAt) + index * 60_000).toISOString();
      const changedAt = [at(-days, "11:25"), createdAt].sort()[1];
      const record = records.write("clientPasswords", {
        id: randomUUID(),
        clientId,
        masterId: portal.id,
        // Some have gone in through a page of their own.
        link: count % 16 === 7 ? `${portal.link}/login` : portal.link,
        username,
        remark: REMARKS[count % REMARKS.length](client),
        sealed: context.vault.encrypt(
          `${word[0].toUpperCase()}${word.slice(1)}#${1000 + ((count * 37) % 9000)}`,
        ),
        createdAt,
        updatedAt: changedAt,
      });

      const called = `the password of ${name} for ${businessName}`;
      const log = (instant: string, happened: string, did: string) =>
        as(KEEPERS[count % KEEPERS.length], instant).log("clientPasswords", record, {
          happened,
          summary: `${did} ${called}`,
        });
      log(createdAt, "created", "added");
      if (changedAt > createdAt) log(changedAt, "updated", "changed");
      if (count % 4 === 0 && days > 5 && changedAt.slice(0, 10) < day(-5))
        log(at(-1 - ((count / 4) % 4), "16:18"), "revealed", "revealed");
    }
  }
}
