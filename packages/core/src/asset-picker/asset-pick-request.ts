import type { Asset, AssetKind } from '../media-editor/asset/asset';

/** What a place asks of the asset picker. */
export interface AssetPickRequest {
  words: 'picture' | 'file';
  kinds: readonly AssetKind[];
  /** How many assets may be picked. With 1 the first press answers; with 0 no card can be pressed. */
  most: number;
  /** How many new files the place takes. */
  room: number;
  /** How many the place already holds, of how many it takes. */
  held?: { count: number; most: number };
  hidesAssetsWithoutPicture?: boolean;
  /** The MIME types to which the site narrows the pictures. */
  pictureTypes?: readonly string[];
  /** The MIME types to which the site narrows the files. */
  fileTypes?: readonly string[];
}

/** New files are not uploaded yet: the place decides what they become. Null when the picker was closed. */
export type AssetPickAnswer = { kind: 'assets'; assets: Asset[] } | { kind: 'files'; files: File[] } | null;
