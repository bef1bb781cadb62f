import type { MediaEditorTab, TabCountKey } from '@velmora/core/media-editor/media-editor-tabs';
import type { ImageModel, VideoMode, VideoModel } from '@velmora/core/media-editor/media-models';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface MediaEditorOptions {
  models: readonly ImageModel[];
  videoModels: readonly VideoModel[];
  videoModes: readonly VideoMode[];
}

/** The state that the tabs share. Everything else is in the stores of the tabs. */
export interface MediaEditorState {
  /** The numbers beside the tabs. A list that has not been read has none. */
  counts: Readonly<Partial<Record<TabCountKey, number>>>;
  options: MediaEditorOptions;
  /** The address of a picture that the image editor will open. */
  pendingImageForEditor: string | null;
  /** The tab whose panel is visible. */
  shownTab: MediaEditorTab | null;

  setCount(key: TabCountKey, count: number): void;
  setOptions(options: MediaEditorOptions): void;
  holdImageForEditor(url: string): void;
  clearImageForEditor(): void;
  showTab(tab: MediaEditorTab | null): void;
}

export type MediaEditorStore = StoreApi<MediaEditorState>;

export function createMediaEditorStore(): MediaEditorStore {
  return createStore<MediaEditorState>()((set, get) => ({
    counts: {},
    options: { models: [], videoModels: [], videoModes: [] },
    pendingImageForEditor: null,
    shownTab: null,

    setCount(key, count) {
      const { counts } = get();
      if (counts[key] !== count) set({ counts: { ...counts, [key]: count } });
    },
    setOptions: (options) => set({ options }),
    holdImageForEditor: (url) => set({ pendingImageForEditor: url }),
    clearImageForEditor: () => set({ pendingImageForEditor: null }),
    showTab: (tab) => set({ shownTab: tab }),
  }));
}
