/** A corporate identity number: listing letter, industry, state, year of incorporation, status, number. */
export const CIN_PATTERN = /^[A-Z][0-9]{5}[A-Z]{2}[0-9]{4}[A-Z]{3}[0-9]{6}$/;

export const secretarialCompanyKinds = ["Private Limited", "One Person Company", "Public Limited"] as const;
export type SecretarialCompanyKind = (typeof secretarialCompanyKinds)[number];

/** So many entries a company may bring along when it is imported. */
export const MOST_IMPORTED_ENTRIES = 10_000;
