import { uploadRefused } from '@velmora/core/conversation/send-box/attachment-limits';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import { logError } from '@velmora/core/http/log-error';
import { failureOf, mayHaveBeenDone, OfflineError } from '@velmora/core/http/request-failures';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { uploadRefusalWords, type UploadWatch } from '@velmora/core/media-editor/asset/asset-uploads';
import { isImageFile } from '@velmora/core/media-file/picture-file-kinds';
import { createStore, type StoreApi } from 'zustand/vanilla';

export type CheckedFile =
  /** `file` is what is uploaded, for example the JPEG that was made from a HEIC photo. */
  { kind: 'attached'; file: File; isImage: boolean } | { kind: 'refused'; refusal: string | null };

/** How the client prepares and uploads a picked file. */
export interface PickedUploadsParts {
  check(file: File): Promise<CheckedFile>;
  upload(file: File, isImage: boolean, watch: UploadWatch): Promise<Asset>;
  previewOf(file: File): Promise<string>;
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

/** A file on its way to the site. It goes on if its item moves to another list. */
interface PickedUpload {
  file: File;
  stop: AbortController;
  /** What has changed in its item so far. */
  changes: Partial<PickedItem>;
  /** Why the file can never be uploaded. Its item must then be removed. */
  refusal: string | null;
  /** Set by the list that has the item. */
  onChange(): void;
}

export interface PickedItem {
  key: number;
  name: string;
  size: number;
  mimeType: string;
  isImage: boolean;
  preview: string | null;
  /** A file is also called uploading while it is checked and prepared. */
  status: 'uploading' | 'failed' | 'done';
  /** Why the file could not be uploaded. */
  failure: string | null;
  /** The percentage that was sent, as a whole number. Null before the first report and after the upload. */
  progress: number | null;
  assetId: string | null;
  url: string | null;
  /** Missing if the item was picked as an asset. */
  upload?: PickedUpload;
}

export interface PickedUploadsState {
  /** In the order in which they were added, not in which their uploads end. */
  items: readonly PickedItem[];
  /**
   * Why an item was last left out or removed. Cleared when other files are added, and when a message is sent while the
   * list is empty.
   */
  error: string | null;

  /** Resolves when all uploads that it started have ended. */
  addFiles(files: Iterable<File>): Promise<void>;
  addAssets(assets: readonly Asset[]): void;
  /** Adds items to the front of the list that were taken out of this or another one. Their uploads go on. */
  putBack(items: readonly PickedItem[]): void;
  /** Stops the upload of the item. If the site already has the asset, it is not deleted. */
  remove(key: number): void;
  /** Empties the list, and returns its items for a message or another list. */
  takeOut(): readonly PickedItem[];
  clearError(): void;
  roomLeft(): number;
}

export type PickedUploads = StoreApi<PickedUploadsState>;

/**
 * The items that the person has picked in one place: existing assets, and new files, which are uploaded as assets at
 * once. A file that can never be uploaded leaves the list. One whose upload has failed stays until the person removes it, or
 * picks it again, because a message must not go out without it.
 */
export function createPickedUploads(
  parts: PickedUploadsParts,
  { most, roomTaken, takes, refusals }: PickedUploadsLimits,
): PickedUploads {
  /** Prepares one file at a time, because a large photo takes much memory. */
  const checkInTurn = createOneAfterAnother();
  let nextKey = 0;

  return createStore<PickedUploadsState>()((set, get) => {
    const refuse = (error: string) => set({ error });
    const roomLeft = () => Math.max(0, most - roomTaken() - get().items.length);
    const withoutItem = (key: number) => get().items.filter((item) => item.key !== key);

    /**
     * Returns the item in its current state, with a new key, and follows its upload from now on. Returns nothing if the
     * file can never be uploaded.
     */
    function adopted(item: PickedItem): PickedItem[] {
      const key = nextKey++;
      const { upload } = item;
      if (!upload) return [{ ...item, key }];
      if (upload.refusal !== null) {
        refuse(upload.refusal);
        return [];
      }
      upload.onChange = () => {
        if (upload.refusal !== null) set({ items: withoutItem(key), error: upload.refusal });
        else
          set({
            items: get().items.map((each) => (each.key === key ? { ...each, ...upload.changes } : each)),
          });
      };
      return [{ ...item, ...upload.changes, key }];
    }

    function remove(key: number): void {
      const upload = get().items.find((item) => item.key === key)?.upload;
      set({ items: withoutItem(key) });
      if (!upload) return;
      upload.onChange = () => {};
      upload.stop.abort();
    }

    async function send(picked: File, watch: UploadWatch, tell: (changes: Partial<PickedItem>) => void) {
      const checked = await checkInTurn(() => {
        watch.signal?.throwIfAborted();
        return parts.check(picked);
      });
      if (checked.kind === 'refused') return { refusal: refusals.refused(picked.name, checked.refusal) };
      const { file, isImage } = checked;
      const { name, size, type: mimeType } = file;
      tell({ name, size, mimeType, isImage });
      if (isImage)
        parts.previewOf(file).then(
          (preview) => tell({ preview }),
          () => {},
        );
      try {
        return { asset: await parts.upload(file, isImage, watch) };
      } catch (error) {
        if (watch.signal?.aborted) throw error;
        logError('A picked file could not upload:', error);
        const siteWords = mayHaveBeenDone(error) ? null : uploadRefusalWords(error);
        if (siteWords === null) return { failure: refusals.failed(name) };
        const words = uploadRefused(name, siteWords);
        // If a limit was exceeded or there was no connection, another attempt may succeed.
        const mayWorkLater = failureOf(error)?.status === 429 || error instanceof OfflineError;
        return mayWorkLater ? { failure: words } : { refusal: words };
      }
    }

    async function add(file: File): Promise<void> {
      const upload: PickedUpload = {
        file,
        stop: new AbortController(),
        changes: {},
        refusal: null,
        onChange() {},
      };
      function tell(changes: Partial<PickedItem>): void {
        upload.changes = { ...upload.changes, ...changes };
        upload.onChange();
      }
      set({ items: [...get().items, ...adopted({ ...itemOfFile(file), upload })] });

      const watch = { onProgress: (progress: number) => tell({ progress }), signal: upload.stop.signal };
      const {
        asset,
        refusal = null,
        failure,
      } = await send(file, watch, tell).catch((): Awaited<ReturnType<typeof send>> => ({
        failure: refusals.failed(file.name),
      }));
      upload.refusal = refusal;
      if (asset) tell({ status: 'done', progress: null, assetId: asset.id, url: addressOf(asset) });
      else tell({ status: 'failed', progress: null, failure });
    }

    return {
      items: [],
      error: null,

      async addFiles(files) {
        set({ error: null });
        // Copied, because the list of a file input is emptied together with the input.
        const added: Promise<void>[] = [];
        for (const file of Array.from(files)) {
          const failed = get().items.find(
            ({ status, upload }) =>
              status === 'failed' && upload?.file.name === file.name && upload.file.size === file.size,
          );
          if (failed) remove(failed.key);
          if (!takes(file)) refuse(refusals.refused(file.name, null));
          else if (roomLeft() === 0) refuse(refusals.tooMany());
          else added.push(add(file));
        }
        await Promise.all(added);
      },
      addAssets(assets) {
        const room = roomLeft();
        if (assets.length > room) refuse(refusals.tooMany());
        set({
          items: [...get().items, ...assets.slice(0, room).flatMap((asset) => adopted(itemOfAsset(asset)))],
        });
      },
      putBack(items) {
        if (items.length > roomLeft()) refuse(refusals.tooMany());
        const returned = items.slice(0, roomLeft()).flatMap(adopted);
        set({ items: [...returned, ...get().items] });
      },
      remove,
      takeOut() {
        const { items, error } = get();
        for (const { upload } of items) if (upload) upload.onChange = () => {};
        set({ items: [], error: items.length > 0 ? error : null });
        return items;
      },
      clearError: () => set({ error: null }),
      roomLeft,
    };
  });
}

function itemOfFile({ name, size, type }: File): PickedItem {
  const unknownYet = { preview: null, progress: null, failure: null, assetId: null, url: null };
  const isImage = isImageFile({ name, type });
  return { key: 0, name, size, mimeType: type, isImage, status: 'uploading', ...unknownYet };
}

function itemOfAsset(asset: Asset): PickedItem {
  const isImage = asset.type === 'image';
  return {
    key: 0,
    name: asset.name ?? '',
    size: asset.size ?? 0,
    mimeType: asset.mime_type ?? '',
    isImage,
    preview: isImage ? (asset.thumb_url ?? asset.image_url) : null,
    status: 'done',
    progress: null,
    failure: null,
    assetId: asset.id,
    url: addressOf(asset),
  };
}

const addressOf = (asset: Asset) => asset.original_url ?? asset.image_url;
