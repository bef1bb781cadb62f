import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

interface OpenCell {
  name: string;
  openedOn: string;
  text: string;
  /** False while a number box holds words that are no number. Its text is empty then. */
  isValue: boolean;
  hand(text: string): void;
}

/** Words that the site did not take. They stand in the cell's box when it opens again, unless another value came. */
interface RefusedWords {
  name: string;
  /** What the cell shows again. */
  over: string;
  words: string;
}

export interface CellEditState {
  open: OpenCell | null;
  refused: RefusedWords | null;
  /**
   * Opens the box of a cell, by the cell's name. `hand` takes the words at the end. The box that was open until then
   * ends first.
   */
  start(name: string, text: string, hand: (text: string) => void): void;
  type(text: string, isValue?: boolean): void;
  /** Whether the open box holds words that its end would hand on. */
  hasNewWords(): boolean;
  /** Closes the box, and hands its words on unless they are those on which it opened. */
  end(): void;
  /** Ends the edit as the person asks. Offline changed words stay in their box, since no site would take them. */
  close(): void;
  /** Closes the box without its words. */
  discard(): void;
}

/**
 * The words in the box over a cell. They are kept here and not in the cell, whose line may be drawn elsewhere while
 * somebody types: a colleague adds a row above it, or the list is read again.
 */
export type CellEdit = StoreApi<CellEditState>;

export const createCellEdit = (isOnline: () => boolean): CellEdit =>
  createStore<CellEditState>((set, get) => ({
    open: null,
    refused: null,
    start(name, text, hand) {
      get().end();
      const { refused } = get();
      const isBack = refused?.name === name && refused.over === text;
      const words = isBack ? refused.words : text;
      set({ open: { name, openedOn: text, text: words, isValue: true, hand }, refused: null });
    },
    type(text, isValue = true) {
      const { open } = get();
      if (open) set({ open: { ...open, text, isValue } });
    },
    hasNewWords() {
      const { open } = get();
      return open !== null && open.isValue && open.text !== open.openedOn;
    },
    end() {
      const { open, hasNewWords } = get();
      const isHanded = hasNewWords();
      set({ open: null });
      if (isHanded) open?.hand(open.text);
    },
    close() {
      const { hasNewWords, end } = get();
      if (isOnline() || !hasNewWords()) end();
    },
    discard: () => set({ open: null }),
  }));

/** The words in the cell's box. Null while it is shut. */
export const useCellDraft = (edit: CellEdit, name: string): string | null =>
  useStore(edit, ({ open }) => (open?.name === name ? open.text : null));
