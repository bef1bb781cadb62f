/** Null when nothing is kept, or when the page may not read its storage. */
export function readLocalText(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** If the storage is full or blocked, the value is only not kept. The screen still has it. */
export function writeLocalText(key: string, text: string): void {
  try {
    localStorage.setItem(key, text);
  } catch {
    // Nothing to tell: the value counts until the page goes.
  }
}
