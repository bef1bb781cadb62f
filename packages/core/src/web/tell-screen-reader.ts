declare global {
  interface Document {
    /** Chromium has this function. TypeScript does not know it yet. */
    ariaNotify?(words: string): void;
  }
}

/** Lets a screen reader say something without an element on the page, in which the Find Bar would find it too. */
export function tellScreenReader(words: string): void {
  document.ariaNotify?.(words);
}
