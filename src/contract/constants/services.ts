/** "-" means one-time work. */
export const serviceFrequencies = ["Monthly", "Quarterly", "Half Yearly", "Yearly", "-"] as const;
export type ServiceFrequency = (typeof serviceFrequencies)[number];

export const serviceDifficulties = ["Beginner", "Easy", "Moderate", "Hard", "Expert"] as const;
export type ServiceDifficulty = (typeof serviceDifficulties)[number];

/** Whether the work for a period is due in the month after the period or in its last month. */
export const serviceDueTimings = ["After period ends", "Within period"] as const;
export type ServiceDueTiming = (typeof serviceDueTimings)[number];

export const serviceStatuses = ["Active", "Inactive"] as const;

/** The categories that every firm starts with. The tabs of the compliance screen find their services by these names. */
export const defaultServiceCategories = [
  "GST",
  "TDS/TCS",
  "Income Tax",
  "Advance Tax",
  "PF",
  "ESI",
  "RBI",
  "Audit",
  "MCA",
  "Professional Tax",
  "STPI",
  "Notice",
  "Others",
] as const;

export const SERVICE_IMPORT_LIMIT = 1000;
