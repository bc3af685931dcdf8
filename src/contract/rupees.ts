/** Rounds an amount to two decimals. */
export const roundToPaise = (rupees: number): number => Math.round(rupees * 100) / 100;

/** JavaScript numbers above this limit aren't exact to two decimals. */
export const isWithinAmountLimit = (rupees: number): boolean => rupees < 1e13;
export const AMOUNT_TOO_LARGE_MESSAGE = "This amount is too large. Check the numbers.";
