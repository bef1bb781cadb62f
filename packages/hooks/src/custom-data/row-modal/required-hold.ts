import type { StoreApi } from 'zustand/vanilla';

/** Keeps a row back while a card that the view requires is empty. */
export interface RequiredHold {
  store: StoreApi<{
    held: boolean;
    /** The empty cards drawn in red, in layout order: `title`, `content` or `field:{id}`. */
    flagged: readonly string[];
    /** What the save hint says in place of its own words. */
    hint: string | null;
    /** Grows each time the focus is to go to the first red card. */
    focusAsks: number;
  }>;
  recheck(): void;
  reveal(options: { focus: boolean }): void;
  beforeClose(): 'stay' | 'ask' | 'close';
  onBodyChanged(): void;
}
