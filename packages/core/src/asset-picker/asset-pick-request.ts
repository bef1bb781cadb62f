import type { Asset, AssetKind } from '../media-editor/asset/asset';

/** What a screen that opens the asset picker wants to get from it. */
export interface AssetPickRequest {
  /** Whether the picker's texts speak of pictures or of files. */
  words: 'picture' | 'file';
  kinds: readonly AssetKind[];
  /** How many assets may be picked. With 1 the first click closes the picker. With 0 only new files can be added. */
  most: number;
  /** How many new files can be added. */
  room: number;
  /** How many pictures or files the screen already has, and how many it can have at most. */
  held?: { count: number; most: number };
  hidesAssetsWithoutPicture?: boolean;
  /** If set, the site lists only pictures of these MIME types. */
  pictureTypes?: readonly string[];
  /** If set, the site lists only files of these MIME types. */
  fileTypes?: readonly string[];
}

/** Null when the picker was closed. New files are not uploaded yet, which is left to the screen that asked. */
export type AssetPickAnswer = { kind: 'assets'; assets: Asset[] } | { kind: 'files'; files: File[] } | null;
