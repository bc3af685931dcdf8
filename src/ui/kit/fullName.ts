/** "Meera Pillai", or the first name alone. */
export const fullName = ({ firstName, lastName }: { firstName: string; lastName?: string | null }): string =>
  lastName ? `${firstName} ${lastName}` : firstName;
