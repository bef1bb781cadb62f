import { uploadRefused } from '@velmora/core/conversation/send-box/attachment-limits';
import { isAbortError, mayHaveBeenDone } from '@velmora/core/http/request-failures';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { uploadRefusalWords, type UploadWatch } from '@velmora/core/media-editor/asset/asset-uploads';
import { createStore, type StoreApi } from 'zustand/vanilla';

export type CheckedFile =
  /** `file` is what is uploaded, for example the JPEG that was made from a HEIC photo. */
  { kind: 'attached'; file: File; isImage: boolean } | { kind: 'refused'; refusal: string | null };

/** How the client prepares and uploads a picked file. */
export interface PickedUploadsEnvironment {
  check(file: File): Promise<CheckedFile>;
  upload(file: File, isImage: boolean, watch: UploadWatch): Promise<Asset>;
  previewOf(file: File): Promise<string>;
  release?(file: File): void;
}

/** The limits for the picked items, and the messages when they are exceeded. */
export interface PickedUploadsLimits {
  most: number;
  /** The number of items that already exist elsewhere, such as the saved pictures of a field. */
  roomTaken(): number;
  /** Whether a file of this type can be added. */
  takes(file: File): boolean;
  refusals: {
    tooMany(): string;
    refused(name: string, checkWords: string | null): string;
    failed(name: string): string;
  };
}

export interface PickedItem {
  key: number;
  name: string;
  size: number;
  mimeType: string;
  isImage: boolean;
  preview: string | null;
  status: 'uploading' | 'done';
  /** The percentage that was sent, as a whole number. Null before the first report and after the upload. */
  progress: number | null;
  assetId: string | null;
  url: string | null;
}

export interface PickedUploadsState {
  /** In the order in which they were added, not in which their uploads end. */
  items: readonly PickedItem[];
  /** The number of files that are being checked. */
  preparing: number;
  /** The last refusal or failure. */
  error: string | null;

  /** Resolves when all uploads that it started have ended. */
  addFiles(files: Iterable<File>): Promise<void>;
  addAssets(assets: readonly Asset[]): void;
  /** Adds items that `clear` removed to the front of the list again, for example if sending them has failed. */
  putBack(items: readonly PickedItem[]): void;
  /** Stops the upload of the item. If the site already has the asset, it is not deleted. */
  remove(key: number): void;
  move(from: number, to: number): void;
  /** Empties the list without stopping any upload. */
  clear(): void;
  refuse(words: string): void;
  clearError(): void;
  roomLeft(): number;
  isUploading(): boolean;
}

export type PickedUploads = StoreApi<PickedUploadsState>;

/**
 * The items that the person has picked in one place: existing assets, and new files, which are uploaded as assets at
 * once.
 */
export function createPickedUploads(
  environment: PickedUploadsEnvironment,
  { most, roomTaken, takes, refusals }: PickedUploadsLimits,
): PickedUploads {
  const heldFiles = new Map<number, { file: File; stop: AbortController }>();
  let nextKey = 0;

  return createStore<PickedUploadsState>()((set, get) => {
    const refuse = (error: string) => set({ error });
    const roomLeft = () => Math.max(0, most - roomTaken() - get().items.length);

    function change(key: number, fields: Partial<PickedItem>): void {
      if (!heldFiles.has(key)) return;
      set({ items: get().items.map((item) => (item.key === key ? { ...item, ...fields } : item)) });
    }

    function remove(key: number): void {
      const held = heldFiles.get(key);
      heldFiles.delete(key);
      held?.stop.abort();
      if (held) environment.release?.(held.file);
      set({ items: get().items.filter((item) => item.key !== key) });
    }

    async function check(file: File): Promise<CheckedFile> {
      if (!takes(file)) return { kind: 'refused', refusal: null };
      set({ preparing: get().preparing + 1 });
      try {
        return await environment.check(file);
      } finally {
        set({ preparing: get().preparing - 1 });
      }
    }

    async function upload(file: File, isImage: boolean): Promise<void> {
      const key = nextKey++;
      const stop = new AbortController();
      heldFiles.set(key, { file, stop });
      set({ items: [...get().items, itemOfFile(key, file, isImage)] });
      if (isImage) {
        environment.previewOf(file).then(
          (preview) => change(key, { preview }),
          () => {},
        );
      }

      try {
        const onProgress = (progress: number) => change(key, { progress });
        const asset = await environment.upload(file, isImage, { onProgress, signal: stop.signal });
        change(key, { status: 'done', progress: null, assetId: asset.id, url: addressOf(asset) });
      } catch (error) {
        if (stop.signal.aborted && isAbortError(error)) return;
        console.error('A picked file could not upload:', error);
        if (!heldFiles.has(key)) return;
        remove(key);
        // The file is no longer in the list, so it must be picked again, whatever the site has stored.
        const siteWords = mayHaveBeenDone(error) ? null : uploadRefusalWords(error);
        refuse(siteWords === null ? refusals.failed(file.name) : uploadRefused(file.name, siteWords));
      }
    }

    return {
      items: [],
      preparing: 0,
      error: null,

      async addFiles(files) {
        set({ error: null });
        const uploads: Promise<void>[] = [];
        // Copied, because the list of a file input is emptied together with the input.
        for (const file of Array.from(files)) {
          const checked = roomLeft() > 0 ? await check(file) : null;
          if (checked?.kind === 'refused') refuse(refusals.refused(file.name, checked.refusal));
          // The last places may have been taken by other files while this one was checked.
          else if (checked === null || roomLeft() === 0) refuse(refusals.tooMany());
          else uploads.push(upload(checked.file, checked.isImage));
        }
        await Promise.all(uploads);
      },
      addAssets(assets) {
        const room = roomLeft();
        if (assets.length > room) refuse(refusals.tooMany());
        set({
          items: [...get().items, ...assets.slice(0, room).map((asset) => itemOfAsset(nextKey++, asset))],
        });
      },
      putBack(items) {
        // The items may come from an earlier store with the same keys, so they get new ones.
        const returned = items.slice(0, roomLeft()).map((item) => ({ ...item, key: nextKey++ }));
        set({ items: [...returned, ...get().items] });
      },
      remove,
      move(from, to) {
        const item = get().items[from];
        if (item) set({ items: get().items.toSpliced(from, 1).toSpliced(Math.max(0, to), 0, item) });
      },
      clear() {
        heldFiles.clear();
        set({ items: [] });
      },
      refuse,
      clearError: () => set({ error: null }),
      roomLeft,
      isUploading: () => isUploading(get()),
    };
  });
}

export function isUploading({ items, preparing }: Pick<PickedUploadsState, 'items' | 'preparing'>): boolean {
  return preparing > 0 || items.some(({ status }) => status === 'uploading');
}

function itemOfFile(key: number, { name, size, type }: File, isImage: boolean): PickedItem {
  const unknownYet = { preview: null, progress: null, assetId: null, url: null };
  return { key, name, size, mimeType: type, isImage, status: 'uploading', ...unknownYet };
}

function itemOfAsset(key: number, asset: Asset): PickedItem {
  const isImage = asset.type === 'image';
  return {
    key,
    name: asset.name ?? '',
    size: asset.size ?? 0,
    mimeType: asset.mime_type ?? '',
    isImage,
    preview: isImage ? (asset.thumb_url ?? asset.image_url) : null,
    status: 'done',
    progress: null,
    assetId: asset.id,
    url: addressOf(asset),
  };
}

const addressOf = (asset: Asset) => asset.original_url ?? asset.image_url;
