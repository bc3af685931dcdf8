import type { DemoFirm } from "./demoFirm";

/** Used in turn for all certificates. */
const DAYS_UNTIL_EXPIRY = [23, 410, 516, -28, 226, 620, 402, 29, 309, 680, 281, 530, 95, 0, 455, 700];
const VALIDITY_DAYS = 730;
const LOCATIONS = [
  "Office, first shelf",
  "Office, second shelf",
  undefined,
  "With the client",
  "Client Office",
];
const VENDORS = ["SignSure", undefined, "CertiKey"];

/** Creates digital signature certificates for the contacts of every second client, and for some companies. */
export function fillDscs({ context, records, recordsAs, dayFromToday, timestampAt }: DemoFirm): void {
  let count = 0;
  for (const [clientIndex, client] of records.list("clients").entries()) {
    if (clientIndex % 2 > 0) continue;
    const { id: clientId, businessName, businessEntity = "", email, mobile } = client;
    const contactHolders = records
      .list("clientContacts", { clientId })
      .slice(0, clientIndex === 0 ? 2 : 1)
      .map((contact) => ({
        dscType: "Client DSC" as const,
        holderName: [contact.firstName, contact.lastName].join(" "),
        holderContactId: contact.id,
        email: contact.email,
        mobile: contact.mobile,
      }));
    const organisationHolder = {
      dscType: "Organisational DSC" as const,
      holderName: businessName,
      email,
      mobile,
    };
    const holders =
      businessEntity.includes("Compan") && clientIndex % 4 === 0
        ? [...contactHolders, organisationHolder]
        : contactHolders;
    for (const holder of holders) {
      const daysUntilExpiry = DAYS_UNTIL_EXPIRY[count % DAYS_UNTIL_EXPIRY.length];
      const registeredAt = [
        timestampAt(daysUntilExpiry - VALIDITY_DAYS, "15:10"),
        client.createdAt,
      ].sort()[1];
      recordsAs("Nisha Kulkarni", registeredAt).add("dsc", {
        ...holder,
        clientId,
        displayId: `DSC-${1001 + count * 3}`,
        dscClass: "Class 3",
        issuedDate: dayFromToday(daysUntilExpiry - VALIDITY_DAYS),
        expiryDate: dayFromToday(daysUntilExpiry),
        location: LOCATIONS[count % LOCATIONS.length],
        vendor: VENDORS[count % VENDORS.length],
        sealed: count % 6 === 5 ? null : context.vault.encrypt(String(100_000 + ((count * 7_919) % 900_000))),
      });
      count += 1;
    }
  }
}
