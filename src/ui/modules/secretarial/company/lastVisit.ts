type LastVisitKey = "secretarial.company" | "secretarial.view";

/** Returns the company or view that was last open on this computer. Undefined if there is none. */
export function readLastVisit(key: LastVisitKey): string | undefined {
  try {
    return localStorage.getItem(key) ?? undefined;
  } catch {
    return undefined;
  }
}

export function saveLastVisit(key: LastVisitKey, value: string | undefined): void {
  try {
    if (value === undefined) localStorage.removeItem(key);
    else localStorage.setItem(key, value);
  } catch {
    // If nothing can be stored, the next visit starts with the first company.
  }
}
