/** What a group owes. Nothing is due from one that has paid ahead. */
export const amountOwed = (amount = 0): number | undefined => (amount > 0 ? amount : undefined);
