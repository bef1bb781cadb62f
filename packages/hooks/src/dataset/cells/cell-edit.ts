import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

interface OpenCell {
  name: string;
  openedText: string;
  text: string;
  /** False if a number input contains text that is not a number. `text` is then empty. */
  isValue: boolean;
  /**
   * Whether the person has closed the input while the device was offline. It then closes when the connection returns.
   */
  closesOnline?: boolean;
  save(text: string): void;
}

/** Text that the site has refused. It is shown again when the cell is opened. */
export interface RefusedWords {
  name: string;
  /** The value of the cell after the refusal. */
  over: string;
  words: string;
  /** Tells the person that the text was not saved, and lets them copy it. */
  offer(): void;
}

export interface CellEditState {
  open: OpenCell | null;
  /** By cell name. */
  refused: ReadonlyMap<string, RefusedWords>;
  keepRefused(refused: RefusedWords): void;
  /**
   * Opens the input of a cell, which is identified by `name`. `save` gets the text at the end. If another input is
   * open, it is closed first.
   */
  start(name: string, text: string, save: (text: string) => void): void;
  type(text: string, isValue?: boolean): void;
  /** Whether the open input contains changed text. */
  hasNewWords(): boolean;
  /** Closes the input. If the text has changed, it is passed to `save`. */
  end(): void;
  /**
   * Closes the input at the person's request. If the text has changed and the device is offline, it stays open, because
   * nothing can be saved until `backOnline`.
   */
  close(): void;
  backOnline(): void;
  /** Closes the input and discards its text. */
  discard(): void;
  /** Called when the person leaves the page, after which no cell can show the refused texts again. */
  leave(): void;
}

/**
 * The text that is being typed in a cell. It is stored here and not in the cell, because the cell may be mounted again
 * while somebody types, for example when a colleague adds a row above it.
 */
export type CellEdit = StoreApi<CellEditState>;

export const createCellEdit = (isOnline: () => boolean): CellEdit =>
  createStore<CellEditState>((set, get) => ({
    open: null,
    refused: new Map(),
    keepRefused: (refused) => set({ refused: new Map(get().refused).set(refused.name, refused) }),
    start(name, text, save) {
      get().end();
      const refused = new Map(get().refused);
      const refusedBefore = refused.get(name);
      refused.delete(name);
      // The cell may have got a newer value, which the refused text must not replace.
      const showsRefused = refusedBefore?.over === text;
      if (!showsRefused) refusedBefore?.offer();
      set({
        open: {
          name,
          openedText: text,
          text: showsRefused ? refusedBefore.words : text,
          isValue: true,
          save,
        },
        refused,
      });
    },
    type(text, isValue = true) {
      const { open } = get();
      if (open) set({ open: { ...open, text, isValue, closesOnline: false } });
    },
    hasNewWords() {
      const { open } = get();
      return open !== null && open.isValue && open.text !== open.openedText;
    },
    end() {
      const { open, hasNewWords } = get();
      const isChanged = hasNewWords();
      set({ open: null });
      if (isChanged) open?.save(open.text);
    },
    close() {
      const { open, hasNewWords, end } = get();
      if (isOnline() || !hasNewWords()) end();
      else if (open) set({ open: { ...open, closesOnline: true } });
    },
    backOnline() {
      const { open, end } = get();
      if (open?.closesOnline) end();
    },
    discard: () => set({ open: null }),
    leave() {
      get().end();
      const { refused } = get();
      set({ refused: new Map() });
      for (const { offer } of refused.values()) offer();
    },
  }));

/** The text in the input of the cell. Null while it is closed. */
export const useCellDraft = (edit: CellEdit, name: string): string | null =>
  useStore(edit, ({ open }) => (open?.name === name ? open.text : null));
