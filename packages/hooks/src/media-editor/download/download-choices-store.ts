import { logError } from '@velmora/core/http/log-error';
import { hasSameJson } from '@velmora/core/json/has-same-json';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import {
  chosenSides,
  type DownloadFormat,
  type DownloadSize,
  sizeForHeight,
  sizeForWidth,
  limitedSize,
} from '@velmora/core/media-editor/download/download-choices';
import { CanvasTooLarge } from '@velmora/core/media-editor/image-editor/canvas-too-large';
import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import { storedSvgName, SVG_TYPE } from '@velmora/core/media-editor/media-file-kinds';
import type { CompressionLevel, PictureDownloadOptions } from '@velmora/core/platform/platform-interfaces';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { type DownloadParts, pictureFileOf, savePictureFile, saveStoredFile } from './download-files';

/** The pause between reading the size of the picture and the first estimate. */
export const FIRST_ESTIMATE_MS = 100;

export type DownloadSource =
  | { kind: 'stored'; url: string; originalType?: string | null }
  /** A picture that is drawn on demand. `draw` returns the address of the new drawing. */
  | { kind: 'drawn'; draw(): string | Promise<string>; size: Size };

export interface DownloadChoices extends DownloadSize {
  format: DownloadFormat;
  level: CompressionLevel;
}

export interface DownloadChoicesState extends DownloadChoices {
  isOpen: boolean;
  source: DownloadSource | null;
  filename: string;
  /** Whether the picture is a stored SVG, which can be saved without conversion. */
  offersSvg: boolean;
  /** Whether changing the width also changes the height, and the opposite. */
  keepShape: boolean;
  naturalSize: Size | null;
  /** The size in bytes of the file with the current options. */
  estimate: number | null;
  estimating: boolean;
  downloading: boolean;
  /** Why the last download failed, if the person can do something about it. */
  refusal: string | null;

  open(source: DownloadSource, filename: string): void;
  /** Called when the caller shows another picture while the dialog is open. */
  follow(source: DownloadSource, filename: string): void;
  close(): void;
  setNaturalSize(size: Size): void;
  choose(choices: Partial<DownloadChoices>): void;
  /** With `true`, also fits the height to the width, because the picture would otherwise be distorted. */
  setKeepShape(keepShape: boolean): void;
  /**
   * Fits the height to the typed width, if the picture keeps its shape. Called when the input for the width is left.
   */
  adjustHeight(): void;
  /** Fits the width to the typed height in the same way. */
  adjustWidth(): void;
  /** Returns whether the file was saved. */
  download(): Promise<boolean>;
}

export interface DownloadChoicesParts {
  download: DownloadParts;
  timers?: Pick<Timers, 'after'>;
}

/** The state of the 下載選項 dialog for one picture. */
export function createDownloadChoicesStore({
  download: parts,
  timers = systemTimers,
}: DownloadChoicesParts): StoreApi<DownloadChoicesState> {
  const estimates = createLatestGate();
  let stopFirstEstimate = () => {};
  /**
   * Encoding a large picture takes seconds, so the file of the estimate is also used for the download if the options
   * are the same.
   */
  let lastFile: { source: DownloadSource; options: PictureDownloadOptions; file: Promise<Blob> } | null =
    null;

  const fileOf = (source: DownloadSource, options: PictureDownloadOptions): Promise<Blob> => {
    if (lastFile?.source === source && hasSameJson(lastFile.options, options)) return lastFile.file;
    const file = makeFile(source, options);
    const making = { source, options, file };
    lastFile = making;
    file.catch(() => {
      if (lastFile === making) lastFile = null;
    });
    return file;
  };
  const makeFile = async (source: DownloadSource, options: PictureDownloadOptions): Promise<Blob> => {
    const address = source.kind === 'drawn' ? await source.draw() : source.url;
    return pictureFileOf(parts, address, options);
  };

  return createStore<DownloadChoicesState>()((set, get) => {
    async function estimate(): Promise<void> {
      const isNewest = estimates.begin();
      const state = get();
      const { source } = state;
      const isConverted = hasPicture(source) && state.format !== 'svg';
      set({ estimate: null, estimating: isConverted });
      if (!isConverted) return;
      try {
        const { size } = await fileOf(source, optionsOf(state));
        if (isNewest()) set({ estimate: size });
      } catch (error) {
        logError('Failed to estimate file size:', error);
      }
      if (isNewest()) set({ estimating: false });
    }

    return {
      isOpen: false,
      source: null,
      filename: '',
      offersSvg: false,
      sizeKind: 'original',
      width: 1024,
      height: 1024,
      keepShape: true,
      format: 'png',
      level: 'original',
      naturalSize: null,
      estimate: null,
      estimating: false,
      downloading: false,
      refusal: null,

      open(source, filename) {
        stopFirstEstimate();
        // Estimates that are still running belong to the previous picture.
        estimates.begin();
        lastFile = null;
        const offersSvg = offersStoredSvg(source);
        set({
          isOpen: true,
          source,
          filename,
          offersSvg,
          sizeKind: 'original',
          format: offersSvg ? 'svg' : 'png',
          level: 'original',
          estimate: null,
          estimating: false,
          downloading: false,
        });
      },
      follow(source, filename) {
        const current = get();
        if (current.isOpen && (current.source !== source || current.filename !== filename)) {
          set({ source, filename, offersSvg: offersStoredSvg(source) });
        }
      },
      close() {
        stopFirstEstimate();
        lastFile = null;
        set({ isOpen: false });
      },
      setNaturalSize({ width, height }) {
        if (!get().isOpen) return;
        stopFirstEstimate();
        set({ naturalSize: { width, height }, ...limitedSize({ width, height }) });
        stopFirstEstimate = timers.after(FIRST_ESTIMATE_MS, () => void estimate());
      },
      choose(choices) {
        set(choices);
        void estimate();
      },
      setKeepShape(keepShape) {
        set({ keepShape });
        get().adjustHeight();
      },
      adjustHeight() {
        const { keepShape, naturalSize, width, choose } = get();
        if (keepShape && naturalSize) choose(sizeForWidth(width, naturalSize));
      },
      adjustWidth() {
        const { keepShape, naturalSize, height, choose } = get();
        if (keepShape && naturalSize) choose(sizeForHeight(height, naturalSize));
      },

      async download() {
        const state = get();
        const { source, filename, format } = state;
        set({ downloading: true, refusal: null });
        try {
          if (!hasPicture(source)) throw new Error('There is no picture to save.');
          if (format === 'svg' && source.kind === 'stored') {
            await saveStoredFile(parts, source.url, storedSvgName(filename));
          } else {
            const options = optionsOf(state);
            await savePictureFile(parts, await fileOf(source, options), filename, options);
          }
          return true;
        } catch (error) {
          logError('Download failed:', error);
          if (error instanceof CanvasTooLarge) set({ refusal: error.message });
          return false;
        } finally {
          set({ downloading: false });
        }
      },
    };
  });
}

const offersStoredSvg = (source: DownloadSource) =>
  source.kind === 'stored' && source.originalType === SVG_TYPE;

const hasPicture = (source: DownloadSource | null): source is DownloadSource =>
  source !== null && (source.kind === 'drawn' || source.url !== '');

const optionsOf = (state: DownloadChoicesState): PictureDownloadOptions => ({
  ...chosenSides(state),
  keepAspectRatio: state.keepShape,
  format: state.format === 'jpeg' ? 'jpeg' : 'png',
  compressionLevel: state.level,
});
