const rupeeFormat = new Intl.NumberFormat("en-IN", { maximumFractionDigits: 2 });

/** Formats 123456.5 as "₹1,23,456.5". */
export const formatRupees = (amount: number): string => `₹${rupeeFormat.format(amount)}`;
