import type { AssetKind } from '@velmora/core/media-editor/asset/asset';

export interface StoredAsset {
  id: string;
  /** Null for an asset that the site offers to everyone. */
  ownerId: string | null;
  fileId: string;
  kind: AssetKind;
  source: string;
  prompt: string | null;
  themeId: string | null;
  favoriteId: string | null;
  isPermanent: boolean;
  /** Deleted by its owner, and kept only for the places that still show it. */
  isUnlisted: boolean;
  createdAt: string;
  updatedAt: string;
}

export interface StoredFavorite {
  id: string;
  ownerId: string;
  name: string;
  projectId: string | null;
  createdAt: string;
}

/** Something that shows assets, such as `{ kind: 'message', id }`. Everybody who may read it may read its assets. */
export interface AssetPlace {
  kind: string;
  id: string;
}

export interface AssetBinding {
  id: string;
  assetId: string;
  placeKind: string;
  placeId: string;
}

/**
 * An upload that was started. The row is kept after the upload has ended. If a client missed the last response and
 * repeats its request, it gets the same asset.
 */
export interface StartedUpload {
  id: string;
  ownerId: string;
  /** The part of the upload address that nobody can guess. The storage asks for no sign-in. */
  secret: string;
  name: string;
  size: number;
  kind: AssetKind;
  isPermanent: boolean;
  prompt: string | null;
  /** Set from the arrival of the bytes to the end of the upload. */
  fileId: string | null;
  /** The asset that the upload became. If the response is lost, the client asks again and gets this one. */
  assetId: string | null;
  createdAt: string;
}
