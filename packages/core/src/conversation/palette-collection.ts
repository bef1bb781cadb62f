import type { NoneWords } from '../async/read';

/** One palette of a send box: the menu that a trigger character opens. */
export interface PaletteCollection<Item = unknown> {
  trigger: string;
  items: readonly Item[];
  /** The words that a pick writes into the box. The palette adds one space after them. */
  insertOf(item: Item): string;
  /** The words that the typed words are matched against. */
  lookupOf(item: Item): string;
  labelOf(item: Item): string;
  /** The smaller words under the label; an empty text draws none. */
  detailOf?(item: Item): string;
  noMatch: NoneWords;
}
