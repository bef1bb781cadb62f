/*
 * Holds the choices for saving several assets at once, and runs the download. The dialog opens
 * with a list of assets, follow replaces that list while it is open, and download hands the list
 * and the choices to saveAssets. Progress goes up by one with each report from there.
 */
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { chosenSides, type DownloadSize } from '@velmora/core/media-editor/download/download-choices';
import type { CompressionLevel } from '@velmora/core/platform/platform-interfaces';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { DownloadParts } from './download-files';
import { saveAssets, type SavedAssets } from './save-assets';

export interface BatchDownloadChoices extends DownloadSize {
  format: 'png' | 'jpeg';
  level: CompressionLevel;
  /** Whether an SVG is saved as it is, without conversion. */
  keepSvgOriginal: boolean;
}

export interface BatchDownloadState extends BatchDownloadChoices {
  isOpen: boolean;
  assets: readonly Asset[];
  downloading: boolean;
  /** The number of assets that have been processed. */
  progress: number;

  open(assets: readonly Asset[]): void;
  /** Must be called when the selected assets change while the dialog is open. */
  follow(assets: readonly Asset[]): void;
  close(): void;
  choose(choices: Partial<BatchDownloadChoices>): void;
  /** Pass the result to `endBatchDownload`. */
  download(): Promise<SavedAssets>;
}

/** The state of the 批量下載 dialog. */
export function createBatchDownloadStore({
  download: parts,
}: {
  download: DownloadParts;
}): StoreApi<BatchDownloadState> {
  return createStore<BatchDownloadState>()((set, get) => ({
    isOpen: false,
    assets: [],
    sizeKind: 'original',
    width: 1024,
    height: 1024,
    format: 'png',
    level: 'high',
    keepSvgOriginal: true,
    downloading: false,
    progress: 0,

    // Only the SVG choice is reset; size, format and level stay as they were last chosen.
    open: (assets) => set({ isOpen: true, assets, keepSvgOriginal: true }),
    follow(assets) {
      // Compares the arrays by identity, so a changed selection must arrive as a new array.
      if (get().isOpen && get().assets !== assets) set({ assets });
    },
    close: () => set({ isOpen: false }),
    choose: (choices) => set(choices),

    async download() {
      // The download works from this snapshot, so choices made while it runs do not affect it.
      const state = get();
      if (state.assets.length === 0) return { saved: [], failed: [] };
      const { width, height } = chosenSides(state);
      // The size is null unless chosenSides gives both a width and a height.
      const saving = {
        keepSvgOriginal: state.keepSvgOriginal,
        format: state.format,
        compressionLevel: state.level,
        size: width && height ? { width, height } : null,
      };
      set({ downloading: true, progress: 0 });
      const outcome = await saveAssets(parts, state.assets, saving, () =>
        set({ progress: get().progress + 1 }),
      );
      set({ downloading: false });
      return outcome;
    },
  }));
}
