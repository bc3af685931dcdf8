/** The statutory registers of a company. */
export const secretarialRegisters = [
  "moa",
  "aoa",
  "allot",
  "transfer",
  /** Events of share certificates, such as a split or a loss. */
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
