/** The statutory registers of a company by their short names, in the order of the register book. */
export const secretarialRegisters = [
  "moa",
  "aoa",
  "allot",
  "transfer",
  /** What happened to share certificates. */
  "certev",
  /** Classes of securities. */
  "classes",
  "demat",
  "meetings",
  /** Financial statements. */
  "fs",
  /** Annual filings. */
  "annual",
  /** The registered office. */
  "ro",
  /** Directors and key managerial personnel. */
  "directors",
  /** Significant beneficial owners. */
  "sbo",
  "charges",
  /** Other filings. */
  "other",
] as const;
export type SecretarialRegister = (typeof secretarialRegisters)[number];
