const rupees = new Intl.NumberFormat("en-IN", { maximumFractionDigits: 2 });

/** "₹1,23,456.5", as screens show it. */
export const inRupees = (amount: number): string => `₹${rupees.format(amount)}`;
