/** The tabs for single service categories. */
const CATEGORY_TABS = [
  { id: "gst", label: "GST", category: "GST" },
  { id: "tds", label: "TDS/TCS", category: "TDS/TCS" },
  { id: "incomeTax", label: "Income Tax", category: "Income Tax" },
  { id: "advTax", label: "Adv Tax", category: "Advance Tax" },
  { id: "pf", label: "PF", category: "PF" },
  { id: "esi", label: "ESI", category: "ESI" },
  { id: "rbi", label: "RBI", category: "RBI" },
  { id: "audit", label: "Audit", category: "Audit" },
  { id: "mca", label: "MCA", category: "MCA" },
  { id: "professionalTax", label: "Professional Tax", category: "Professional Tax" },
  { id: "stpi", label: "STPI", category: "STPI" },
  { id: "notice", label: "Notice", category: "Notice" },
  { id: "others", label: "Others", category: "Others" },
];

export const COMPLIANCE_TABS = [
  { id: "calendar", label: "Calendar" },
  ...CATEGORY_TABS,
  { id: "logs", label: "Logs" },
];

export const DEFAULT_TAB = "gst";

export const TAB_TO_CATEGORY: ReadonlyMap<string, string> = new Map(
  CATEGORY_TABS.map(({ id, category }) => [id, category]),
);
export const CATEGORY_TO_TAB: ReadonlyMap<string, string> = new Map(
  CATEGORY_TABS.map(({ id, category }) => [category, id]),
);
