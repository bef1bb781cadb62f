import { bodyIsRequired } from '@velmora/core/custom-data/row/reader-row';
import type { FieldValues } from '@velmora/core/custom-data/row/custom-data-row';
import { holdHint, unfillableCard } from '@velmora/core/custom-data/row-modal/required-cards';
import { emptyRequiredCards } from '@velmora/core/custom-table/field/filled-value';
import type { FieldLayoutToken } from '@velmora/core/custom-table/field-layout/field-layout';
import type { RowLayoutEntry } from '@velmora/core/custom-table/field-layout/row-layout';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface RequiredHoldOptions {
  layout(): readonly RowLayoutEntry[];
  /** The values that the box shows. */
  values(): FieldValues;
  title(): string;
  bodyFilled(): boolean;
  bodyLoaded(): boolean;
  /** True for a new row that is not being made yet. */
  mayDiscard(): boolean;
  hasRealEdit(): boolean;
  mayEdit(): boolean;
  editsCard(token: FieldLayoutToken): boolean;
  /** Something was typed that the hold keeps back. */
  editWaits(): boolean;
  /** The last empty card was filled. */
  onRelease(): void;
  onChecked(): void;
}

export interface RequiredHoldState {
  held: boolean;
  /** The empty cards drawn in red, in layout order: `title`, `content` or `field:{id}`. */
  flagged: readonly FieldLayoutToken[];
  /** What the save hint says in place of its own words. */
  hint: string | null;
  /** Grows each time the focus is to go to the first red card. */
  focusAsks: number;
}

/** Keeps a row back while a card that the view requires is empty. */
export interface RequiredHold {
  store: StoreApi<RequiredHoldState>;
  recheck(): void;
  reveal(options: { focus: boolean }): void;
  /** `stay` keeps the box open once, `ask` wants a word from the person before the new row is thrown away. */
  beforeClose(): 'stay' | 'ask' | 'close';
  onBodyChanged(): void;
}

const NO_CARDS: readonly FieldLayoutToken[] = [];

export function createRequiredHold(options: RequiredHoldOptions): RequiredHold {
  const store = createStore<RequiredHoldState>(() => ({
    held: false,
    flagged: NO_CARDS,
    hint: null,
    focusAsks: 0,
  }));
  /** A close was refused, so the red cards stay until the box is released. */
  let closeAsked = false;

  function emptyCards(): FieldLayoutToken[] {
    const layout = options.layout();
    // A body that has not been read yet may hold anything.
    const bodyFilled = !bodyIsRequired(layout) || !options.bodyLoaded() || options.bodyFilled();
    return emptyRequiredCards(layout, options.values(), options.title(), bodyFilled);
  }

  function recheck(): void {
    const empty = emptyCards();
    const before = store.getState();
    const held = options.mayEdit() && empty.length > 0;
    if (!held) closeAsked = false;

    const isRevealed = held && (closeAsked || options.editWaits());
    const flagged = isRevealed ? empty : NO_CARDS;
    const next = {
      held,
      flagged: holdsSameData(flagged, before.flagged) ? before.flagged : flagged,
      hint: isRevealed ? holdHint(options.layout(), unfillableCard(empty, options.editsCard)) : null,
    };
    if (held !== before.held || next.flagged !== before.flagged || next.hint !== before.hint)
      store.setState(next);
    if (before.held && !held && options.mayEdit() && options.hasRealEdit()) options.onRelease();
    options.onChecked();
  }

  function reveal({ focus }: { focus: boolean }): void {
    closeAsked = true;
    recheck();
    if (focus) store.setState(({ focusAsks }) => ({ focusAsks: focusAsks + 1 }));
  }

  recheck();
  return {
    store,
    recheck,
    reveal,
    beforeClose() {
      const wasFlagged = store.getState().flagged.length > 0;
      recheck();
      if (!store.getState().held) return 'close';
      if (options.mayDiscard() && options.hasRealEdit()) {
        reveal({ focus: false });
        return 'ask';
      }
      if (wasFlagged || unfillableCard(emptyCards(), options.editsCard) !== null) return 'close';
      reveal({ focus: true });
      return 'stay';
    },
    onBodyChanged: recheck,
  };
}
