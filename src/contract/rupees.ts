/** Rounds an amount to two decimals. */
export const roundToPaise = (rupees: number): number => Math.round(rupees * 100) / 100;

/** JavaScript numbers above this limit aren't exact to two decimals. */
export const isValidAmount = (rupees: number): boolean => rupees < 1e13;
export const INVALID_AMOUNT_MESSAGE = "This comes to more money than there is. Check the numbers.";
