const FIRST_NUMBER = 1000;

/**
 * Returns an unused random id for a certificate, such as "DSC-4711". It has five digits if all shorter ids are taken.
 */
export function generateDisplayId(takenIds: readonly string[], random = Math.random()): string {
  const normalizedIds = new Set(takenIds.map((id) => id.trim().toUpperCase()));
  for (let firstNumber = FIRST_NUMBER; ; firstNumber *= 10) {
    const freeIds = Array.from(
      { length: 9 * firstNumber },
      (_, index) => `DSC-${firstNumber + index}`,
    ).filter((id) => !normalizedIds.has(id));
    if (freeIds.length > 0) return freeIds[Math.floor(random * freeIds.length)];
  }
}
