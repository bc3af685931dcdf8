import { randomUUID } from "node:crypto";
import type { Client } from "@/contract/clients";
import type { DemoFirm } from "./demoFirm";

/** Used in turn for all passwords. */
const DAYS_SINCE_CHANGE = [3, 47, 12, 95, 25, 8, 210, 33, 71, 20, 130, 58, 5, 64, 40];
const EDITORS = ["Nisha Kulkarni", "Tanvi Menon", "Ananya Prabhu"];
const REMARKS = [
  ({ contactName }: Client) => `OTP goes to ${contactName}`,
  () => undefined,
  () => "Locked after three wrong tries",
  () => undefined,
  () => "Change it before 31 January",
  () => undefined,
  () => undefined,
];

export function fillClientPasswords({
  context,
  records,
  recordsAs,
  timestampAt,
  dayFromToday,
}: DemoFirm): void {
  // The other portals are created with each new firm.
  const times = { createdAt: timestampAt(-400, "10:00"), updatedAt: timestampAt(-400, "10:00") };
  for (const portal of [
    { name: "Customs ICEGATE", link: "https://www.icegate.gov.in" },
    { name: "Property Tax" },
  ]) {
    if (records.find("passwordMasters", { name: portal.name })) continue;
    records.write("passwordMasters", { ...portal, ...times, id: randomUUID(), isDefault: false });
  }
  const portals = new Map(records.list("passwordMasters").map((portal) => [portal.name, portal]));

  let passwordNumber = 0;
  for (const [clientIndex, client] of records.list("clients").entries()) {
    // Some clients haven't given their passwords to the firm.
    if (clientIndex % 5 > 2) continue;
    const { id: clientId, businessName, businessEntity, pan, gstin, email, city = "" } = client;
    const [firstWord] = businessName.toLowerCase().split(" ");
    const logins: [portal: string, username: string | undefined | false][] = [
      ["GST Portal", gstin && `${firstWord}_${city.toLowerCase()}`],
      ["Income Tax e-Filing", pan],
      ["MCA V3", businessEntity?.includes("Compan") && email],
      ["TRACES", client.tan],
      ["Customs ICEGATE", client.iecNumber && `${firstWord}.exim`],
      ["Property Tax", clientIndex % 25 === 6 && `PT/04/2${2000 + clientIndex}`],
    ];
    for (const [index, [name, username]] of logins.entries()) {
      const portal = portals.get(name);
      if (!portal || !username) continue;
      passwordNumber += 1;
      const daysSinceChange = DAYS_SINCE_CHANGE[passwordNumber % DAYS_SINCE_CHANGE.length];
      const createdAt = new Date(Date.parse(client.createdAt) + index * 60_000).toISOString();
      const changedAt = [timestampAt(-daysSinceChange, "11:25"), createdAt].sort()[1];
      const record = records.write("clientPasswords", {
        id: randomUUID(),
        clientId,
        masterId: portal.id,
        // Some clients use another sign-in page than the portal's own link.
        link: passwordNumber % 16 === 7 ? `${portal.link}/login` : portal.link,
        username,
        remark: REMARKS[passwordNumber % REMARKS.length](client),
        sealed: context.vault.encrypt(
          `${firstWord[0].toUpperCase()}${firstWord.slice(1)}#${1000 + ((passwordNumber * 37) % 9000)}`,
        ),
        createdAt,
        updatedAt: changedAt,
      });

      const passwordDescription = `the password of ${name} for ${businessName}`;
      const addLogEntry = (timestamp: string, happened: string, verb: string) =>
        recordsAs(EDITORS[passwordNumber % EDITORS.length], timestamp).log("clientPasswords", record, {
          happened,
          summary: `${verb} ${passwordDescription}`,
        });
      addLogEntry(createdAt, "created", "added");
      if (changedAt > createdAt) addLogEntry(changedAt, "updated", "changed");
      if (passwordNumber % 4 === 0 && daysSinceChange > 5 && changedAt.slice(0, 10) < dayFromToday(-5))
        addLogEntry(timestampAt(-1 - ((passwordNumber / 4) % 4), "16:18"), "revealed", "revealed");
    }
  }
}
