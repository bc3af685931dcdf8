type Remembered = "secretarial.company" | "secretarial.view";

/** What this machine remembers of the last visit; nothing where the browser keeps nothing. */
export function read(key: Remembered): string | undefined {
  try {
    return localStorage.getItem(key) ?? undefined;
  } catch {
    return undefined;
  }
}

export function write(key: Remembered, value: string | undefined): void {
  try {
    if (value === undefined) localStorage.removeItem(key);
    else localStorage.setItem(key, value);
  } catch {
    // Then the next visit begins with the first company.
  }
}
