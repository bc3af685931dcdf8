import type { GstDatabase, GstRegistration } from "@server/api/gstDatabase";
import { gstinCheckDigit } from "@/rules/clients/gstin";

/**
 * For each type of business: its name in Kavlo, its name in the GST database (if it has a GST registration), and the
 * designation of the people who run it.
 */
const ENTITIES = {
  C: ["Private Limited Company", "Private Limited Company", "Director"],
  D: ["Domestic Companies", "Public Limited Company", "Director"],
  L: ["Limited Liability Partnership (LLP)", "Limited Liability Partnership", "Designated Partner"],
  P: ["Partnership Firm", "Partnership", "Partner"],
  S: ["Sole Proprietorship", "Proprietorship", "Proprietor"],
  I: ["Individual", undefined, undefined],
  T: ["Trust", undefined, "Trustee"],
  H: ["Hindu Undivided Family (HUF)", undefined, "Karta"],
} as const;

/** For each city: its state, the state's codes in a GSTIN and in a CIN, and a PIN code. */
const CITIES = {
  Ahmedabad: ["Gujarat", "24", "GJ", "380009"],
  Anand: ["Gujarat", "24", "GJ", "388001"],
  Bengaluru: ["Karnataka", "29", "KA", "560025"],
  Bhopal: ["Madhya Pradesh", "23", "MP", "462011"],
  Bhubaneswar: ["Odisha", "21", "OR", "751009"],
  Chandigarh: ["Chandigarh", "04", "CH", "160017"],
  Chennai: ["Tamil Nadu", "33", "TN", "600017"],
  Coimbatore: ["Tamil Nadu", "33", "TN", "641012"],
  Dehradun: ["Uttarakhand", "05", "UR", "248001"],
  Delhi: ["Delhi", "07", "DL", "110019"],
  Guwahati: ["Assam", "18", "AS", "781005"],
  Hubballi: ["Karnataka", "29", "KA", "580020"],
  Hyderabad: ["Telangana", "36", "TG", "500004"],
  Jaipur: ["Rajasthan", "08", "RJ", "302001"],
  Kochi: ["Kerala", "32", "KL", "682016"],
  Kolkata: ["West Bengal", "19", "WB", "700019"],
  Lucknow: ["Uttar Pradesh", "09", "UP", "226001"],
  Ludhiana: ["Punjab", "03", "PB", "141001"],
  Mumbai: ["Maharashtra", "27", "MH", "400058"],
  Nagpur: ["Maharashtra", "27", "MH", "440010"],
  Nashik: ["Maharashtra", "27", "MH", "422009"],
  Panaji: ["Goa", "30", "GA", "403001"],
  Patna: ["Bihar", "10", "BR", "800001"],
  Pune: ["Maharashtra", "27", "MH", "411004"],
  Raipur: ["Chhattisgarh", "22", "CT", "492001"],
  Rajkot: ["Gujarat", "24", "GJ", "360002"],
  Shimla: ["Himachal Pradesh", "02", "HP", "171001"],
  Surat: ["Gujarat", "24", "GJ", "394221"],
  Vadodara: ["Gujarat", "24", "GJ", "390007"],
  Visakhapatnam: ["Andhra Pradesh", "37", "AP", "530003"],
} as const;

const STREETS = [
  "Station Road",
  "Nehru Nagar",
  "Industrial Estate",
  "Gandhi Chowk",
  "Old Market",
  "Ring Road",
];

type BusinessRow = [
  name: string,
  entity: keyof typeof ENTITIES,
  city: keyof typeof CITIES,
  pan: string,
  /** The first one is the primary contact. A designation can follow the name: "Rekha Solanki, Accountant". */
  ...people: string[],
];

/** The demo firm's clients, oldest first. */
const CLIENTS: BusinessRow[] = [
  ["Anandvan Farms LLP", "L", "Nagpur", "ACCFA5422R", "Shilpa Wankhede", "Nitin Joshi"],
  ["Hooghly Jute Bags Private Limited", "C", "Kolkata", "ACBCH6072Q", "Sanjay Bajoria", "Anirban Ghosh"],
  ["Reddy Agro Traders", "P", "Hyderabad", "AKNFR6685A", "Lavanya Reddy"],
  ["Gurpreet Kaur Bedi", "I", "Ludhiana", "AQMPB3753D"],
  ["Godavari Seeds Private Limited", "C", "Hyderabad", "ARBCG4575K", "Venkat Rao Gadde", "Lavanya Reddy"],
  ["Rohtas Ceramics Private Limited", "C", "Patna", "AEHCR7519N", "Manoj Kumar Sinha", "Ritu Sinha"],
  ["Kamala Stores", "S", "Chennai", "ARCPS3725Q", "Kamala Sundaram"],
  ["Brahmaputra Plywood Private Limited", "C", "Guwahati", "ANTCB5552E", "Pranab Saikia", "Mridula Saikia"],
  ["Kulkarni & Sons", "P", "Pune", "APTFK5561P", "Mihir Kulkarni"],
  ["Radhika Silks", "S", "Coimbatore", "AMNPB4780E", "Radhika Balan"],
  ["Kaveri Cloudworks Private Limited", "C", "Bengaluru", "ACFCK3478H", "Suhas Hegde", "Lavanya Reddy"],
  ["Durga Printing Press", "S", "Kolkata", "AHAPS8945F", "Pinaki Sen"],
  [
    "Kalinga Farm Nutrients Limited",
    "D",
    "Bhubaneswar",
    "AJKCK1067E",
    "Itishree Panda",
    "Subrat Mohanty",
    "Rashmi Sahu, Company Secretary",
  ],
  [
    "Saptagiri Auto Components Private Limited",
    "C",
    "Chennai",
    "APTCS7049L",
    "Raghavan Srinivasan",
    "Senthil Murugan",
  ],
  [
    "Girnar Steel Rolling Mills Limited",
    "D",
    "Rajkot",
    "AAACG1907E",
    "Chirag Vora",
    "Bhavesh Waghela",
    "Rekha Solanki, Accountant",
  ],
  ["Lakshya Learning Rooms Private Limited", "C", "Jaipur", "AESCL1884Q", "Devendra Rathore", "Neha Rathore"],
  ["Das Fish Traders", "P", "Kolkata", "ATNFD7521N", "Tapan Das"],
  ["Pandya & Pandya", "P", "Ahmedabad", "ANDFP8889N", "Mahesh Pandya", "Jigna Pandya"],
  [
    "Sahyadri Hilltop Hotels Private Limited",
    "C",
    "Pune",
    "ABGCS2103G",
    "Rajesh Bhandari",
    "Sunita Deshpande",
  ],
  ["Sutlej Cane Products Limited", "D", "Ludhiana", "AQFCS2801L", "Kishore Nanda", "Gurpreet Kaur Bedi"],
  ["Omprakash Agarwal", "I", "Jaipur", "AVBPA2677A"],
  ["Modern Tailors", "S", "Delhi", "AUEPK9791D", "Salim Khan"],
  ["Chettiar Rice Mills", "P", "Coimbatore", "AMVFC1417C", "Palaniappan Chettiar"],
  ["Vatsalya Charitable Trust", "T", "Bengaluru", "AGVTV7164E", "Nandini Hegde", "Suhas Hegde"],
  ["Om Sai Plumbing Services", "S", "Mumbai", "AWJPJ6691M", "Santosh Jadhav"],
  ["Triveni Namkeen Private Limited", "C", "Lucknow", "ARDCT2889R", "Dinesh Gupta", "Seema Gupta"],
  [
    "Aarohan Textiles Private Limited",
    "C",
    "Surat",
    "AAKCA4821M",
    "Vikram Desai, Managing Director",
    "Rekha Solanki, Accountant",
    "Nandini Desai",
    "Ketan Jariwala",
    "Isha Desai, Additional Director",
  ],
  ["Deccan Kraft Paper Limited", "D", "Hyderabad", "AQRCD8927K", "Venkat Rao Gadde", "Imtiaz Hussain"],
  ["Desai Family Trust", "T", "Surat", "ACETD2674L", "Vikram Desai", "Hetal Desai"],
  ["Indravati Handlooms", "S", "Raipur", "ALKPN4416H", "Sarita Netam"],
  ["Vaibhav Mobile World", "S", "Jaipur", "AJRPS3645A", "Vaibhav Saxena"],
  ["Anil Agarwal HUF", "H", "Jaipur", "AGSHA6926E", "Anil Agarwal"],
  ["Mahesh Pandya HUF", "H", "Ahmedabad", "ATAHM9652K", "Mahesh Pandya"],
  ["Swastik Tyres", "S", "Rajkot", "AWCPW5278M", "Bhavesh Waghela"],
  ["Vindhya Stoneware Private Limited", "C", "Bhopal", "AFMCV4650L", "Alok Tiwari", "Shubha Tiwari"],
  [
    "Zorawar Guarding Services Private Limited",
    "C",
    "Chandigarh",
    "AWHCZ4197H",
    "Harjit Singh Sodhi",
    "Abhinav Sethi",
  ],
  ["Tungabhadra Granites LLP", "L", "Hubballi", "ANHFT4275R", "Basavaraj Patil", "Suhas Hegde"],
  ["Manoj Kumar Sinha", "I", "Patna", "AMAPS1457J"],
  ["Palash Pictures Private Limited", "C", "Kolkata", "ARJCP4172M", "Anirban Ghosh", "Debjani Ghosh"],
  ["Tulsi Ayurvedic Centre", "S", "Kochi", "AQMPW6974C", "Anjali Warrier"],
  ["Saffron Table Caterers LLP", "L", "Delhi", "AHDFS4716R", "Sonal Malhotra", "Rohit Malhotra"],
  ["Bhandari & Mehta Associates", "P", "Pune", "AABFB7719C", "Rajesh Bhandari", "Alka Mehta"],
  ["Meghdoot Advisors LLP", "L", "Bhopal", "AGLFM4348R", "Shubha Tiwari", "Alok Tiwari"],
  ["New Bharat Cycle Stores", "P", "Jaipur", "AVVFN1031R", "Neha Rathore"],
  ["Bluepine Software LLP", "L", "Hyderabad", "AWMFB2389D", "Lavanya Reddy", "Imtiaz Hussain"],
  ["Thomas Kurian", "I", "Kochi", "ANGPK8832F"],
  ["Noor Garments", "S", "Surat", "APWPM6447C", "Yusuf Merchant"],
  ["Jyoti Beauty Parlour", "S", "Bhopal", "ANQPC7576C", "Jyoti Chouhan"],
  ["Parijat Physiotherapy LLP", "L", "Pune", "AFFFP3081A", "Sunita Deshpande", "Mihir Kulkarni"],
  ["Kinnaur Orchards LLP", "L", "Shimla", "AEUFK8624E", "Tenzin Negi", "Kailash Rawat"],
  ["Anand Ashram Trust", "T", "Dehradun", "AVVTA8771M", "Kailash Rawat"],
  ["Waghela Machine Tools Private Limited", "C", "Rajkot", "AETCW3146A", "Bhavesh Waghela", "Chirag Vora"],
  ["Rawat Tent House", "P", "Dehradun", "AAWFR2683E", "Kailash Rawat"],
  ["Bismillah Leather Works", "S", "Lucknow", "APGPA4457A", "Naseem Ansari"],
  ["Shah Brothers", "P", "Mumbai", "AJGFS5799H", "Suresh Shah", "Paresh Shah"],
  ["Debjani Ghosh", "I", "Kolkata", "AULPG5249P"],
  ["Banerjee Book Depot", "P", "Kolkata", "AEBFB6796Q", "Sharmila Banerjee"],
  [
    "Nilgiri Leaf Blenders Private Limited",
    "C",
    "Coimbatore",
    "AUSCN7891E",
    "Senthil Murugan",
    "Kavitha Senthil",
  ],
  ["Charminar Opticals", "S", "Hyderabad", "ATEPH9577A", "Imtiaz Hussain"],
  ["Satpura Packaging Private Limited", "C", "Nagpur", "AQFCS1064E", "Nitin Joshi", "Shilpa Wankhede"],
  ["Deepam Family Trust", "T", "Coimbatore", "AABTD3370F", "Palaniappan Chettiar"],
  ["Bhagirathi Small Hydro Limited", "D", "Dehradun", "AFECB8757D", "Kailash Rawat", "Harjit Singh Sodhi"],
  ["Joshi Electricals", "P", "Nagpur", "ATBFJ6340R", "Nitin Joshi"],
  ["Suvarna Homes LLP", "L", "Bengaluru", "ADTFS1930H", "Suhas Hegde", "Nandini Hegde"],
  ["Yusuf Merchant", "I", "Ahmedabad", "APWPM6447C"],
  [
    "Konkan Marine Exports Private Limited",
    "C",
    "Mumbai",
    "ASQCK1456C",
    "Cyrus Contractor",
    "Farida Contractor",
  ],
  [
    "Palghar Dyestuffs Limited",
    "D",
    "Mumbai",
    "AQLCP9282G",
    "Cyrus Contractor",
    "Mitali Shah",
    "Prakash Pai, Company Secretary",
  ],
  ["Sodhi Motors", "P", "Chandigarh", "AJQFS9325R", "Harjit Singh Sodhi"],
  ["Shanti Devi Memorial Trust", "T", "Lucknow", "ASHTS9572J", "Seema Gupta"],
  ["Harsha Fabrication", "S", "Bengaluru", "ATGPG8332E", "Harsha Gowda"],
  ["Kishore Nanda HUF", "H", "Ludhiana", "APDHK7428Q", "Kishore Nanda"],
  ["Sarvodaya Education Trust", "T", "Nagpur", "ALCTS4942P", "Shilpa Wankhede"],
  ["Lobo Bakery", "P", "Panaji", "ACGFL5960D", "Savio Lobo", "Maria Lobo"],
  ["Vaigai Shipping Agents LLP", "L", "Chennai", "AEWFV6999E", "Leela Narayanan", "Raghavan Srinivasan"],
  ["Lotus Dental Clinic", "S", "Mumbai", "AJEPS8663H", "Mitali Shah"],
  ["Ganesh Hardware Stores", "S", "Pune", "ADNPS8983F", "Ganesh Shinde"],
  ["Eshwar Constructions", "S", "Hubballi", "ACFPK8830J", "Eshwar Kamat"],
  ["Rajesh Bhandari HUF", "H", "Pune", "AHFHR8070N", "Rajesh Bhandari"],
  ["Yamuna Footwear Private Limited", "C", "Delhi", "ALPCY4207M", "Rohit Malhotra", "Sonal Malhotra"],
  ["Pinaki Design Studio LLP", "L", "Kolkata", "ALCFP6995A", "Debjani Ghosh", "Pinaki Sen"],
  [
    "Chambal Valley Logistics Private Limited",
    "C",
    "Jaipur",
    "ALTCC8514Q",
    "Omprakash Agarwal",
    "Devendra Rathore",
  ],
  ["Iqbal Timber Depot", "P", "Kochi", "AANFI6431K", "Iqbal Rahman"],
  ["Marudhar Marble Craft Private Limited", "C", "Jaipur", "ASCCM2848H", "Anil Agarwal", "Omprakash Agarwal"],
  ["Neelkanth Skyline LLP", "L", "Vadodara", "ADCFN5351J", "Chirag Vora", "Mahesh Pandya"],
  ["Sree Murugan Transport", "P", "Chennai", "ABFFS5430E", "Senthil Murugan"],
  ["Malabar Pepper Exports Private Limited", "C", "Kochi", "APJCM7651E", "George Kurian", "Anjali Warrier"],
  ["Gupta Medical Agencies", "P", "Lucknow", "ATSFG9103L", "Dinesh Gupta", "Seema Gupta"],
  ["Abhinav Sethi", "I", "Chandigarh", "BKQPS6152L"],
  ["Sunita Deshpande", "I", "Pune", "ACJPD1942F"],
  ["Uma Flour Mill", "S", "Patna", "APCPD5406A", "Uma Devi"],
  ["Matsya Aqua Exports LLP", "L", "Visakhapatnam", "AWCFM5268C", "Ramesh Naidu", "Venkat Rao Gadde"],
  [
    "Nakshatra Gold Works Private Limited",
    "C",
    "Mumbai",
    "AVHCN2091J",
    "Suresh Shah",
    "Hetal Desai",
    "Prakash Pai, Accountant",
  ],
  ["Chitrakoot Agro Foods LLP", "L", "Nashik", "AAHFC5520K", "Mihir Kulkarni", "Alka Mehta"],
  ["Nanda Cloth House", "P", "Ludhiana", "ADQFN1189L", "Kishore Nanda"],
  ["Quilon Cashew Kitchen Private Limited", "C", "Kochi", "ATPCQ5388E", "Anjali Warrier", "Thomas Kurian"],
  ["Pushpak Courier Services", "S", "Nagpur", "ABSPT4906D", "Vilas Thakre"],
  ["Annapurna Caterers", "S", "Hyderabad", "AFJPG1825F", "Padma Gadde"],
  ["Tapti Yarns Private Limited", "C", "Surat", "AGKCT5997G", "Vikram Desai", "Hetal Desai"],
  ["Oorja Rooftop Solar Private Limited", "C", "Ahmedabad", "AKQCO9193F", "Mahesh Pandya", "Jigna Pandya"],
  ["Konark Medicines Private Limited", "C", "Bhubaneswar", "AJMCK1297J", "Subrat Mohanty", "Itishree Panda"],
  [
    "Ferozepur Instruments India Private Limited",
    "C",
    "Bengaluru",
    "AAECF2044R",
    "Suhas Hegde",
    "Gurpreet Kaur Bedi",
  ],
  ["Suresh Shah HUF", "H", "Mumbai", "ABAHS1302G", "Suresh Shah"],
  ["Nalanda Scholarship Trust", "T", "Patna", "ASRTN5025Q", "Ritu Sinha"],
  ["Udaan Holidays Private Limited", "C", "Mumbai", "ADWCU8080R", "Suresh Shah", "Mitali Shah"],
  ["Farida Contractor", "I", "Mumbai", "ATNPC9301K"],
  ["Rohit Malhotra", "I", "Delhi", "AGHPM6614G"],
  ["Leela Narayanan", "I", "Chennai", "AWEPN7630M"],
  ["Dinesh Gupta HUF", "H", "Lucknow", "ABEHD1233C", "Dinesh Gupta"],
  ["Harini Venkataraman", "I", "Chennai", "AEWPV2719D"],
  ["Mandovi Boatyard Private Limited", "C", "Panaji", "AWJCM8057F", "Savio Lobo", "Ashwini Naik"],
  ["Rangoli Interiors LLP", "L", "Ahmedabad", "ABCFR7240K", "Jigna Pandya", "Yusuf Merchant"],
  ["Jalaram Cold Storage LLP", "L", "Anand", "AAOFJ6675B", "Jigna Pandya", "Hetal Desai"],
];

/** These businesses aren't clients yet. Their GSTINs can be used to try out "Verify" in the form of a new client. */
const LEADS: BusinessRow[] = [
  ["Ashwamedh Engineering Private Limited", "C", "Pune", "AVHCA5801B", "Prashant Gokhale"],
  ["Brindavan Dairy Products LLP", "L", "Anand", "AQFFB3581J", "Ketan Amin"],
  ["Coromandel Kitchenware", "S", "Chennai", "AQAPV5312M", "Lakshmi Varadan"],
  ["Daksh Robotics Private Limited", "C", "Bengaluru", "ALTCD6300H", "Aditya Rao"],
  ["Gandhara Carpets", "P", "Jaipur", "ABKFG4569M", "Firoz Alam"],
  ["Hirakud Aluminium Castings Limited", "D", "Bhubaneswar", "AFACH6494N", "Bijay Nayak"],
  ["Jasmine Florists", "S", "Kolkata", "ACRPM5569G", "Rina Mondal"],
  ["Periyar Valley Foods LLP", "L", "Kochi", "AAQFP4173L", "Anoop Varghese"],
  ["Kapila Organic Foods Private Limited", "C", "Bengaluru", "AHTCK2216B", "Deepa Shenoy"],
  ["Lohagad Adventure Camps LLP", "L", "Pune", "ADRFL7043N", "Omkar Pawar"],
  ["Mehta Diagnostic Centre", "S", "Ahmedabad", "AKCPM1958R", "Falguni Mehta"],
  ["Narmada Cement Pipes Private Limited", "C", "Bhopal", "ABQCN6327D", "Rakesh Dubey"],
  ["Orchid Preschool", "S", "Hyderabad", "AFLPR4471C", "Swapna Rao"],
  ["Panchavati Caterers", "P", "Nashik", "AAXFP8830K", "Sachin Gaikwad"],
  ["Rohini Test Prep LLP", "L", "Delhi", "AGJFR5192E", "Kunal Bhatia"],
  ["Sharda Cold Chain Private Limited", "C", "Lucknow", "AJNCS3605P", "Vivek Srivastava"],
  ["Tanishka Jewels", "P", "Surat", "ACHFT9274G", "Bhavna Zaveri"],
  ["Umang Trust", "T", "Vadodara", "AAETU2748L", "Pallavi Trivedi"],
  ["Vrindavan Printers", "S", "Lucknow", "AMDPB6016H", "Sunil Bajpai"],
  ["Wayanad Spice Growers LLP", "L", "Kochi", "ABSFW3389M", "Shiny Mathew"],
  ["Zenith Dance Academy", "S", "Mumbai", "ALPPF7751J", "Rhea Fernandes"],
];

/** Shows what a cancelled GST registration looks like. */
const PAN_WITH_CANCELLED_GST = "ABKFG4569M";

/**
 * The demo firm keeps the statutory registers of these companies. Their dates and addresses must match the registers.
 */
const COMPANIES_WITH_REGISTERS: Record<
  string,
  { incorporationDate: string; office: { line1: string; line2?: string; pincode?: string } }
> = {
  "Aarohan Textiles Private Limited": {
    incorporationDate: "2011-02-09",
    office: { line1: "Plot 14, Pandesara GIDC", line2: "Udhna–Navsari Road" },
  },
  "Kaveri Cloudworks Private Limited": {
    incorporationDate: "2021-06-14",
    office: { line1: "Unit 6, Koramangala Industrial Layout", pincode: "560095" },
  },
};

const padDigits = (value: number, length: number) => String(value).padStart(length, "0");

/** Returns the number of an unlisted company, such as "U17110GJ2011PTC064812". */
export const createCin = (
  seed: number,
  stateCode: string,
  incorporationDate: string,
  kind: "PTC" | "PLC",
): string => `U${10000 + seed}${stateCode}${incorporationDate.slice(0, 4)}${kind}${padDigits(seed * 7, 6)}`;

/** By the person's name. Sole proprietors use their personal PAN for their business. */
const personalPans = new Map(
  [...CLIENTS, ...LEADS].flatMap(([name, entityKey, , pan, person = name]) =>
    entityKey === "I" || entityKey === "S" ? [[person, pan] as const] : [],
  ),
);

/** Returns a number below 1,000,000 for sample values. The same name always gives the same number. */
export const hashName = (name: string): number =>
  [...name].reduce((hash, letter) => (hash * 31 + letter.charCodeAt(0)) % 1_000_000, 0);

/** A person has the same PAN and DIN at all their businesses. */
export function samplePersonIds(name: string): { pan: string; din: string } {
  const hash = hashName(name);
  const [initial] = name.split(" ").at(-1)!;
  const pan = `A${"BCDFG"[hash % 5]}JP${initial}${1000 + (hash % 9000)}${"EHKLQ"[hash % 5]}`;
  return { pan: personalPans.get(name) ?? pan, din: `0${1000000 + hash * 7}` };
}

/** Returns undefined for businesses that aren't companies or LLPs. */
function sampleIncorporationDate(name: string, entityKey: BusinessRow[1], seed: number): string | undefined {
  if (!"CDL".includes(entityKey)) return undefined;
  const year = entityKey === "L" ? 2009 + (seed % 8) : 1990 + (seed % 26);
  const sampleDate = `${year}-${padDigits((seed % 12) + 1, 2)}-${padDigits((seed % 27) + 1, 2)}`;
  return COMPANIES_WITH_REGISTERS[name]?.incorporationDate ?? sampleDate;
}

export type Business = ReturnType<typeof createBusiness>;

function createBusiness([name, entityKey, cityName, pan, ...people]: BusinessRow) {
  const [entity, constitution, defaultDesignation] = ENTITIES[entityKey];
  const [state, gstCode, stateCode, pincode] = CITIES[cityName];
  // The digits of the PAN. Sample values are derived from them, so they are the same at each start.
  const seed = Number(pan.slice(5, 9));
  const street = `${(seed % 180) + 1}, ${STREETS[seed % STREETS.length]}`;
  const office = { pincode, ...(COMPANIES_WITH_REGISTERS[name]?.office ?? { line1: street }) };
  const address = { city: cityName as string, state: state as string, ...office };
  const deductsTax = "CD".includes(entityKey) || ("LPT".includes(entityKey) && seed % 2 === 0);
  const incorporationDate = sampleIncorporationDate(name, entityKey, seed);
  const legalName = entityKey === "S" ? people[0] : name;
  const gstinWithoutCheckDigit = `${gstCode}${pan}1Z`;
  // GST was introduced on 1 July 2017.
  const registrationDate =
    incorporationDate && incorporationDate > "2017-07-01" ? incorporationDate : undefined;
  const registration: GstRegistration | undefined = constitution && {
    legalName,
    tradeName: name,
    status: pan === PAN_WITH_CANCELLED_GST ? "Cancelled" : "Active",
    registrationDate:
      registrationDate?.split("-").reverse().join("/") ??
      (seed % 4 > 0
        ? "01/07/2017"
        : `${padDigits((seed % 27) + 1, 2)}/${padDigits((seed % 12) + 1, 2)}/2021`),
    constitution,
    einvoiceStatus: entityKey === "D" ? "Enabled" : "Not enabled",
    preference: "CD".includes(entityKey) ? "Monthly" : "Quarterly",
    address,
  };
  return {
    name,
    legalName,
    entityKey,
    entity,
    defaultDesignation,
    people: (people.length > 0 ? people : [name]).map((person) => {
      const [fullName, designation = defaultDesignation] = person.split(", ");
      return { name: fullName, designation };
    }),
    pan,
    /** The number of a business that deducts tax from its payments. */
    tan: deductsTax
      ? `${cityName.slice(0, 3).toUpperCase()}${name[0]}${padDigits(seed * 9, 5)}${"BCDEF"[seed % 5]}`
      : undefined,
    seed,
    incorporationDate,
    /** The CIN of a company, or the LLPIN of an LLP. */
    registrationNo:
      incorporationDate &&
      (entityKey === "L"
        ? `AAB-${padDigits(seed, 4)}`
        : createCin(seed, stateCode, incorporationDate, entityKey === "D" ? "PLC" : "PTC")),
    address,
    gstin: constitution && gstinWithoutCheckDigit + gstinCheckDigit(gstinWithoutCheckDigit),
    registration,
  };
}

export const clientBusinesses = CLIENTS.map(createBusiness);

export const leadBusinesses = LEADS.map(createBusiness);

export const getBusiness = (name: string): Business =>
  [...clientBusinesses, ...leadBusinesses].find((business) => business.name === name)!;

/** Returns an address such as "Plot 14, Pandesara GIDC, Surat, Gujarat 394221". */
export const formatAddress = ({ address: { line1, line2, city, state, pincode } }: Business): string =>
  [line1, line2, city, `${state} ${pincode}`].filter(Boolean).join(", ");

const registrations = new Map(
  [...clientBusinesses, ...leadBusinesses].map(({ gstin, registration }) => [gstin, registration]),
);
export const sampleGstDatabase: GstDatabase = async (gstin) => registrations.get(gstin);
