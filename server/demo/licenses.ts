import { clientBusinesses } from "./businesses";
import type { Demo } from "./demoFirm";

const KINDS = [
  { licenseName: "Shops and establishments registration", prefix: "SE", years: 5 },
  { licenseName: "Trade license", prefix: "TL", years: 1 },
  { licenseName: "Consent to operate", prefix: "CTO", years: 3, url: "https://parivesh.nic.in" },
  { licenseName: "Factory license", prefix: "FL", years: 2 },
  { licenseName: "Fire safety certificate", prefix: undefined, years: 1 },
];
const FOR_FACTORIES = new Set(["Consent to operate", "Factory license", "Fire safety certificate"]);
const FACTORY =
  /Bags|Ceramics|Plywood|Nutrients|Components|Steel|Cane|Namkeen|Textiles|Paper|Stoneware|Machine|Packaging|Dyestuffs|Footwear|Marble|Yarns|Medicines|Granites|Leather|Fabrication|Mill/;

/** In how many days they end, in turn. */
const ENDS_IN = [118, 240, 17, 330, 64, -12, 301, 205, 30, 152, 275, -47, 88];

/** What clients may not work without, and what somebody has to renew in time. */
export function fillLicenses({ records, as, day, at }: Demo): void {
  let count = 0;
  for (const [number, client] of records.list("clients").entries()) {
    const business = clientBusinesses.find(({ name }) => name === client.businessName);
    const hasPremises = business && "CDLPS".includes(business.entityKey);
    if (!hasPremises || client.status !== "Active" || number % 2 > 0) continue;
    const needed = KINDS.filter(
      ({ licenseName }) => FACTORY.test(business.name) || !FOR_FACTORIES.has(licenseName),
    );
    for (const { prefix, years, ...kind } of needed.filter((_, index) => (number / 2 + index) % 5 < 2)) {
      const days = ENDS_IN[count % ENDS_IN.length];
      const registeredAt = [at(-60, "12:35"), client.createdAt].sort()[1];
      as("Nisha Kulkarni", registeredAt).add("licenses", {
        ...kind,
        clientId: client.id,
        registrationNo: prefix && `${prefix}/${2100 + number * 17}`,
        issuedDate: day(days - years * 365),
        expiryDate: day(days),
      });
      count += 1;
    }
  }
}
