import { uploadRefused } from '@velmora/core/conversation/send-box/attachment-limits';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import { earlyIds } from '@velmora/core/http/early-ids';
import { logError } from '@velmora/core/http/log-error';
import {
  AssetUploadRefusal,
  isAbortError,
  mayHaveBeenDone,
  OfflineError,
} from '@velmora/core/http/request-failures';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { uploadRefusalWords, type UploadWatch } from '@velmora/core/media-editor/asset/asset-uploads';
import { isImageFile } from '@velmora/core/media-file/picture-file-kinds';
import { createStore, type StoreApi } from 'zustand/vanilla';

export type CheckedFile =
  /** `file` is what is uploaded, for example the JPEG that was made from a HEIC photo. */
  { kind: 'attached'; file: File; isImage: boolean } | { kind: 'refused'; refusal: string | null };

/** How the client prepares and uploads a picked file. */
export interface PickedUploadsEnvironment {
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

export interface PickedItem {
  key: number;
  name: string;
  size: number;
  mimeType: string;
  isImage: boolean;
  preview: string | null;
  /** A file is also called uploading while it is checked and prepared. */
  status: 'uploading' | 'failed' | 'done';
  /** Why the file was refused or could not be uploaded. */
  failure: string | null;
  /** The percentage that was sent, as a whole number. Null before the first report and after the upload. */
  progress: number | null;
  assetId: string | null;
  url: string | null;
}

export interface PickedUploadsState {
  /** In the order in which they were added, not in which their uploads end. */
  items: readonly PickedItem[];
  /** Why the last file was not added. It outlasts the message that went without that file, but not the next one. */
  error: string | null;

  /** Resolves when all uploads that it started have ended. */
  addFiles(files: Iterable<File>): Promise<void>;
  addAssets(assets: readonly Asset[]): void;
  /** Adds removed items to the front of the list again, for example if sending them has failed. */
  putBack(items: readonly PickedItem[]): void;
  /** Stops the upload of the item. If the site already has the asset, it is not deleted. */
  remove(key: number): void;
  /**
   * Empties the list, and returns its items for a message or another list. What is not uploaded yet gets an early id, and is
   * uploaded on, or again. If that fails, it is tried again when a message with it is sent.
   */
  handOver(): readonly PickedItem[];
  clearError(): void;
  roomLeft(): number;
}

export type PickedUploads = StoreApi<PickedUploadsState>;

/**
 * The items that the person has picked in one place: existing assets, and new files, which are uploaded as assets at
 * once. One that fails stays until the person removes it, or picks it again, because a message must not go out without it.
 */
export function createPickedUploads(
  environment: PickedUploadsEnvironment,
  { most, roomTaken, takes, refusals }: PickedUploadsLimits,
): PickedUploads {
  const heldFiles = new Map<number, { file: File; stop: AbortController; uploaded: Promise<Asset> }>();
  /** Preparing a large photo takes much memory. */
  const checkInTurn = createOneAfterAnother();
  let nextKey = 0;

  return createStore<PickedUploadsState>()((set, get) => {
    const refuse = (error: string) => set({ error });
    const roomLeft = () => Math.max(0, most - roomTaken() - get().items.length);

    function change(key: number, fields: Partial<PickedItem>): void {
      if (!heldFiles.has(key)) return;
      set({ items: get().items.map((item) => (item.key === key ? { ...item, ...fields } : item)) });
    }

    function remove(key: number): void {
      heldFiles.get(key)?.stop.abort();
      heldFiles.delete(key);
      set({ items: get().items.filter((item) => item.key !== key) });
    }

    /** If the file is refused, rejects with an `AssetUploadRefusal` that names it. */
    async function upload(
      picked: File,
      watch: UploadWatch = {},
      onChecked = (_file: File, _isImage: boolean) => {},
    ): Promise<Asset> {
      const checked = await checkInTurn(() => {
        watch.signal?.throwIfAborted();
        return environment.check(picked);
      });
      if (checked.kind === 'refused')
        throw new AssetUploadRefusal(refusals.refused(picked.name, checked.refusal));
      const { file, isImage } = checked;
      onChecked(file, isImage);
      try {
        return await environment.upload(file, isImage, watch);
      } catch (error) {
        if (error instanceof OfflineError || (watch.signal?.aborted && isAbortError(error))) throw error;
        logError('A picked file could not upload:', error);
        // The file must be uploaded again, whatever the site has stored.
        const siteWords = mayHaveBeenDone(error) ? null : uploadRefusalWords(error);
        throw new AssetUploadRefusal(
          siteWords === null ? refusals.failed(file.name) : uploadRefused(file.name, siteWords),
        );
      }
    }

    async function add(picked: File): Promise<void> {
      const key = nextKey++;
      const stop = new AbortController();
      const onProgress = (progress: number) => change(key, { progress });
      const uploaded = upload(picked, { onProgress, signal: stop.signal }, (file, isImage) => {
        const { name, size, type: mimeType } = file;
        change(key, { name, size, mimeType, isImage });
        if (isImage && heldFiles.has(key))
          environment.previewOf(file).then(
            (preview) => change(key, { preview }),
            () => {},
          );
      });
      heldFiles.set(key, { file: picked, stop, uploaded });
      set({ items: [...get().items, itemOfFile(key, picked)] });

      try {
        const asset = await uploaded;
        change(key, { status: 'done', progress: null, assetId: asset.id, url: addressOf(asset) });
      } catch (error) {
        const failure = error instanceof AssetUploadRefusal ? error.words : refusals.failed(picked.name);
        change(key, { status: 'failed', progress: null, failure });
      }
    }

    function withEarlyId(item: PickedItem): PickedItem {
      const held = heldFiles.get(item.key);
      if (!held || item.status === 'done') return item;
      const assetId = earlyIds.take();
      let underWay = item.status === 'failed' ? null : held.uploaded;
      const finish = async () => {
        const uploaded = underWay ?? upload(held.file);
        underWay = null;
        return (await uploaded).id;
      };
      // Whoever sends the message hears of a failure.
      earlyIds.create(assetId, finish).catch(() => {});
      // A picture that is sent right after it was pasted has no preview yet. The chat revokes this one.
      const preview = item.preview ?? (item.isImage ? URL.createObjectURL(held.file) : null);
      return { ...item, status: 'done', progress: null, failure: null, assetId, preview };
    }

    return {
      items: [],
      error: null,

      async addFiles(files) {
        set({ error: null });
        // Copied, because the list of a file input is emptied together with the input.
        const added: Promise<void>[] = [];
        for (const file of Array.from(files)) {
          const failed = get().items.find((item) => {
            // An item that was put back has no file any more.
            const { name, size } = heldFiles.get(item.key)?.file ?? item;
            return item.status === 'failed' && name === file.name && size === file.size;
          });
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
          items: [...get().items, ...assets.slice(0, room).map((asset) => itemOfAsset(nextKey++, asset))],
        });
      },
      putBack(items) {
        if (items.length > roomLeft()) refuse(refusals.tooMany());
        // The items may come from an earlier store with the same keys, so they get new ones.
        const returned = items.slice(0, roomLeft()).map((item) => ({ ...item, key: nextKey++ }));
        set({ items: [...returned, ...get().items] });
      },
      remove,
      handOver() {
        const items = get().items.map(withEarlyId);
        heldFiles.clear();
        set({ items: [], error: items.length > 0 ? get().error : null });
        return items;
      },
      clearError: () => set({ error: null }),
      roomLeft,
    };
  });
}

function itemOfFile(key: number, file: File): PickedItem {
  const { name, size, type } = file;
  const unknownYet = { preview: null, progress: null, failure: null, assetId: null, url: null };
  return { key, name, size, mimeType: type, isImage: isImageFile(file), status: 'uploading', ...unknownYet };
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
    failure: null,
    assetId: asset.id,
    url: addressOf(asset),
  };
}

const addressOf = (asset: Asset) => asset.original_url ?? asset.image_url;
