import type { NoneWords } from '../async/read';

/** The menu of a send box that opens when its trigger character is typed. */
export interface PaletteCollection<Item = unknown> {
  trigger: string;
  items: readonly Item[];
  /** The text that is inserted when the item is picked. A space is added after it. */
  insertOf(item: Item): string;
  /** The text in which the typed characters are searched. */
  lookupOf(item: Item): string;
  labelOf(item: Item): string;
  /** The small text under the label. Not shown if empty. */
  detailOf?(item: Item): string;
  noMatch: NoneWords;
}
