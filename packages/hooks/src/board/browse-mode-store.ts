/*
 * Holds two settings for how cards are drawn in a zustand store and copies them to the memory of
 * the device. Creating the store first converts a choice kept under the old key, then reads both
 * settings. A setter updates the state before it writes. Device memory is reached through
 * `quietly`, so a failed read ends in the default and a failed write leaves the new state in
 * place.
 */
import {
  AUTO_HEIGHT_KEY,
  BOARD_BROWSE_MODE_DEFAULT,
  browseModeOfOldChoice,
  OLD_CARD_MODE_KEY,
  PREVIEW_CONTENT_KEY,
  readStoredWord,
  storedWord,
  type BrowseMode,
} from '@velmora/core/board/cards/browse-mode';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface BrowseModeState extends BrowseMode {
  setPreviewContent(on: boolean): void;
  setAutoHeight(on: boolean): void;
}

export type BrowseModeStore = StoreApi<BrowseModeState>;

type Memory = Pick<LocalMemory, 'read' | 'write' | 'forget'>;

const KEYS: Record<keyof BrowseMode, string> = {
  previewContent: PREVIEW_CONTENT_KEY,
  autoHeight: AUTO_HEIGHT_KEY,
};

/** How this device shows the cards, for one visit of the board. */
export function createBrowseModeStore(memory: Memory): BrowseModeStore {
  // Must run before the initial state is built, because it writes the keys that `kept` reads.
  carryOverOldCardMode(memory);
  return createStore<BrowseModeState>((set, get) => {
    const kept = (setting: keyof BrowseMode) =>
      readStoredWord(quietly(() => memory.read(KEYS[setting])) ?? null) ?? BOARD_BROWSE_MODE_DEFAULT[setting];
    const keep = (setting: keyof BrowseMode, on: boolean) => {
      // Choosing the value that already applies writes nothing, so a default does not become a
      // stored choice this way.
      if (get()[setting] === on) return;
      set({ [setting]: on });
      quietly(() => memory.write(KEYS[setting], storedWord(on)));
    };
    return {
      previewContent: kept('previewContent'),
      autoHeight: kept('autoHeight'),
      setPreviewContent: (on) => keep('previewContent', on),
      setAutoHeight: (on) => keep('autoHeight', on),
    };
  });
}

export const usePreviewContent = (store: BrowseModeStore): boolean =>
  useStore(store, ({ previewContent }) => previewContent);
export const useAutoHeight = (store: BrowseModeStore): boolean =>
  useStore(store, ({ autoHeight }) => autoHeight);

function carryOverOldCardMode(memory: Memory): void {
  quietly(() => {
    const choice = memory.read(OLD_CARD_MODE_KEY);
    if (choice === null) return;
    const mode = browseModeOfOldChoice(choice);
    for (const setting of ['previewContent', 'autoHeight'] as const)
      if (mode) memory.write(KEYS[setting], storedWord(mode[setting]));
    // Forgotten last: if a write above throws, the old choice stays and the next store tries
    // again. A choice without a matching mode is dropped here unwritten.
    memory.forget(OLD_CARD_MODE_KEY);
  });
}

/** Reading or writing on the device may fail. A setting is then only kept for this visit. */
function quietly<Value>(act: () => Value): Value | undefined {
  try {
    return act();
  } catch {
    return undefined;
  }
}
