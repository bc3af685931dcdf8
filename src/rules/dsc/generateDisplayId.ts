const FIRST = 1000;

/** A number for a certificate that came without one: "DSC-" and four digits that no other has, or five once all are taken. */
export function generateDisplayId(taken: readonly string[], chance = Math.random()): string {
  const known = new Set(taken.map((id) => id.trim().toUpperCase()));
  for (let first = FIRST; ; first *= 10) {
    const free = Array.from({ length: 9 * first }, (_, index) => `DSC-${first + index}`).filter(
      (id) => !known.has(id),
    );
    if (free.length > 0) return free[Math.floor(chance * free.length)];
  }
}
