/** The amount that a client group owes. Undefined if it owes nothing or has paid in advance. */
export const amountOwed = (outstandingAmount = 0): number | undefined =>
  outstandingAmount > 0 ? outstandingAmount : undefined;
