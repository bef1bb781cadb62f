/** Returns null if nothing is stored or the storage cannot be read. */
export function readLocalText(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** Does nothing if the storage is full or blocked, because the component still has the value. */
export function writeLocalText(key: string, text: string): void {
  try {
    localStorage.setItem(key, text);
  } catch {
    // The value is kept until the page is closed.
  }
}
