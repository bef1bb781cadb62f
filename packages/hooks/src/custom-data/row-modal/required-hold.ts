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
  /** The values that the dialog shows. */
  values(): FieldValues;
  title(): string;
  bodyFilled(): boolean;
  bodyLoaded(): boolean;
  /** Whether this is a new row that is not being created yet. */
  mayDiscard(): boolean;
  hasRealEdit(): boolean;
  mayEdit(): boolean;
  editsCard(token: FieldLayoutToken): boolean;
  /** Whether something was typed that cannot be saved because a required card is empty. */
  editWaits(): boolean;
  /** Called when the last empty card was filled. */
  onRelease(): void;
  onChecked(): void;
}

export interface RequiredHoldState {
  /** Whether the row cannot be saved now, because a required card is empty. */
  held: boolean;
  /** The empty cards that are marked red, in the order of the layout: `title`, `content` or `field:{id}`. */
  flagged: readonly FieldLayoutToken[];
  /** Shown instead of the save state. Null while no card is marked. */
  hint: string | null;
  /** Increases each time that the first red card must get the focus. */
  focusAsks: number;
}

/** Prevents a row from being saved while a required card is empty. */
export interface RequiredHold {
  store: StoreApi<RequiredHoldState>;
  recheck(): void;
  /** Marks the empty required cards red. With `focus`, the first one gets the focus. */
  reveal(options: { focus: boolean }): void;
  /**
   * What happens when the person closes the dialog. `stay` keeps it open once. `ask` asks whether to discard the new
   * row.
   */
  beforeClose(): 'stay' | 'ask' | 'close';
}

const NO_CARDS: readonly FieldLayoutToken[] = [];

export function createRequiredHold(options: RequiredHoldOptions): RequiredHold {
  const store = createStore<RequiredHoldState>(() => ({
    held: false,
    flagged: NO_CARDS,
    hint: null,
    focusAsks: 0,
  }));
  /**
   * Whether `reveal` was called, for example because closing was refused. The red marks then stay until the row can be
   * saved.
   */
  let closeAsked = false;

  function emptyCards(): FieldLayoutToken[] {
    const layout = options.layout();
    // A body that was not read yet may have content, so it counts as filled.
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
      recheck();
      if (!store.getState().held) return 'close';
      if (options.mayDiscard() && options.hasRealEdit()) {
        reveal({ focus: false });
        return 'ask';
      }
      if (closeAsked || unfillableCard(emptyCards(), options.editsCard) !== null) return 'close';
      reveal({ focus: true });
      return 'stay';
    },
  };
}
