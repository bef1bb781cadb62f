import type { AssetPickRequest } from '@velmora/core/asset-picker/asset-pick-request';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import type { NamedBlob } from '@velmora/core/platform/platform-interfaces';
import type { PickedEntry } from '@velmora/editor/content-editor/editor-adapter';

export type PickKind = 'picture' | 'file';

/** A host's own picker. The files are uploaded before it resolves. */
export type PickFiles = (kind: PickKind) => Promise<readonly PickedEntry[]>;

/**
 * Opens the asset picker for an editor. New files in the result are not uploaded yet. Null means that it was closed.
 */
export type AskPicker = (
  kind: PickKind,
) => Promise<
  { kind: 'files'; files: readonly NamedBlob[] } | { kind: 'picked'; entries: readonly PickedEntry[] } | null
>;

const EDITOR_PICTURE_TYPES = ['image/jpeg', 'image/png', 'image/gif', 'image/webp', 'image/bmp'];

const MOST_AT_ONCE = 20;

export function editorPickRequest(kind: PickKind): AssetPickRequest {
  const counts = { most: MOST_AT_ONCE, room: MOST_AT_ONCE };
  return kind === 'picture'
    ? { words: kind, kinds: ['image'], pictureTypes: EDITOR_PICTURE_TYPES, ...counts }
    : { words: kind, kinds: ['image', 'file'], ...counts };
}

export function pickedUploadOf(asset: Asset): PickedEntry {
  const url = asset.original_url ?? asset.image_url ?? '';
  if (asset.type === 'image') return { kind: 'picture', src: asset.image_url ?? url };
  return { kind: 'file', file: { url, name: asset.name ?? '', size: asset.size, mime: asset.mime_type } };
}

export function refusedUploadOf({ name }: Asset): PickedEntry {
  return { kind: 'failed', name: name ?? '' };
}
