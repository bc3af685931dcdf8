/** Rupees with whole paise, halves up. */
export const toPaisa = (rupees: number): number => Math.round(rupees * 100) / 100;
