/** Rupees with whole paise, halves up. */
export const toPaisa = (rupees: number): number => Math.round(rupees * 100) / 100;

/** Beyond this, numbers no longer hold the paise. */
export const isMoney = (rupees: number): boolean => rupees < 1e13;
export const NO_MONEY = "This comes to more money than there is. Check the numbers.";
