import { clientBusinesses } from "./businesses";
import type { DemoFirm } from "./demoFirm";

const LICENSE_TYPES = [
  { licenseName: "Shops and establishments registration", prefix: "SE", years: 5 },
  { licenseName: "Trade license", prefix: "TL", years: 1 },
  { licenseName: "Consent to operate", prefix: "CTO", years: 3, url: "https://parivesh.nic.in" },
  { licenseName: "Factory license", prefix: "FL", years: 2 },
  { licenseName: "Fire safety certificate", prefix: undefined, years: 1 },
];
const FACTORY_LICENSES = new Set(["Consent to operate", "Factory license", "Fire safety certificate"]);
const FACTORY_NAME =
  /Bags|Ceramics|Plywood|Nutrients|Components|Steel|Cane|Namkeen|Textiles|Paper|Stoneware|Machine|Packaging|Dyestuffs|Footwear|Marble|Yarns|Medicines|Granites|Leather|Fabrication|Mill/;

/** Used in turn for all licenses. */
const DAYS_UNTIL_EXPIRY = [118, 240, 17, 330, 64, -12, 301, 205, 30, 152, 275, -47, 88];

/** Creates licenses for active clients that have business premises. */
export function fillLicenses({ records, recordsAs, dayFromToday, timestampAt }: DemoFirm): void {
  let count = 0;
  for (const [clientIndex, client] of records.list("clients").entries()) {
    const business = clientBusinesses.find(({ name }) => name === client.businessName);
    const hasPremises = business && "CDLPS".includes(business.entityKey);
    if (!hasPremises || client.status !== "Active" || clientIndex % 2 > 0) continue;
    const requiredTypes = LICENSE_TYPES.filter(
      ({ licenseName }) => FACTORY_NAME.test(business.name) || !FACTORY_LICENSES.has(licenseName),
    );
    for (const { prefix, years, ...licenseType } of requiredTypes.filter(
      (_, index) => (clientIndex / 2 + index) % 5 < 2,
    )) {
      const daysUntilExpiry = DAYS_UNTIL_EXPIRY[count % DAYS_UNTIL_EXPIRY.length];
      const registeredAt = [timestampAt(-60, "12:35"), client.createdAt].sort()[1];
      recordsAs("Nisha Kulkarni", registeredAt).add("licenses", {
        ...licenseType,
        clientId: client.id,
        registrationNo: prefix && `${prefix}/${2100 + clientIndex * 17}`,
        issuedDate: dayFromToday(daysUntilExpiry - years * 365),
        expiryDate: dayFromToday(daysUntilExpiry),
      });
      count += 1;
    }
  }
}
