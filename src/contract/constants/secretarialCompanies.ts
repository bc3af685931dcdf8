/**
 * A corporate identity number (CIN): listing status, industry, state, year of incorporation, type of company,
 * registration number.
 */
export const CIN_PATTERN = /^[A-Z][0-9]{5}[A-Z]{2}[0-9]{4}[A-Z]{3}[0-9]{6}$/;

export const secretarialCompanyKinds = ["Private Limited", "One Person Company", "Public Limited"] as const;
export type SecretarialCompanyKind = (typeof secretarialCompanyKinds)[number];

/** The maximum number of register entries when a company is imported. */
export const MAX_IMPORTED_ENTRIES = 10_000;
