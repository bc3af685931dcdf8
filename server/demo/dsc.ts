import type { Demo } from "./demoFirm";

/** In how many days the certificates end, in turn. They are good for two years. */
const ENDS_IN = [23, 410, 516, -28, 226, 620, 402, 29, 309, 680, 281, 530, 95, 0, 455, 700];
const YEARS_DAYS = 730;
const PLACES = ["Office, first shelf", "Office, second shelf", undefined, "With the client", "Client Office"];
const VENDORS = ["SignSure", undefined, "CertiKey"];

/** The tokens that the firm keeps, so that nobody has to travel for a signature. */
export function fillDscs({ context, records, as, day, at }: Demo): void {
  let count = 0;
  for (const [number, client] of records.list("clients").entries()) {
    if (number % 2 > 0) continue;
    const { id: clientId, businessName, businessEntity = "", email, mobile } = client;
    const people = records
      .list("clientContacts", { clientId })
      .slice(0, number === 0 ? 2 : 1)
      .map((contact) => ({
        dscType: "Client DSC" as const,
        holderName: [contact.firstName, contact.lastName].join(" "),
        holderContactId: contact.id,
        email: contact.email,
        mobile: contact.mobile,
      }));
    const company = { dscType: "Organisational DSC" as const, holderName: businessName, email, mobile };
    const holders = businessEntity.includes("Compan") && number % 4 === 0 ? [...people, company] : people;
    for (const holder of holders) {
      const days = ENDS_IN[count % ENDS_IN.length];
      const registeredAt = [at(days - YEARS_DAYS, "15:10"), client.createdAt].sort()[1];
      as("Nisha Kulkarni", registeredAt).add("dsc", {
        ...holder,
        clientId,
        displayId: `DSC-${1001 + count * 3}`,
        dscClass: "Class 3",
        issuedDate: day(days - YEARS_DAYS),
        expiryDate: day(days),
        location: PLACES[count % PLACES.length],
        vendor: VENDORS[count % VENDORS.length],
        sealed: count % 6 === 5 ? null : context.vault.encrypt(String(100_000 + ((count * 7_919) % 900_000))),
      });
      count += 1;
    }
  }
}
