import type { StoreApi } from 'zustand/vanilla';

/** The words in the title box, and which of them the site holds. */
export interface RowTitle {
  store: StoreApi<{ draft: string; typed: boolean }>;
  type(words: string): void;
  /** Shows a title that came from the site. */
  takeFromRow(title: string): void;
  /** Shows the Default Value of a new row, which is sent once the row exists. */
  seed(title: string): void;
}
