/*
 * Gathers the stores, the HTTP client and the platform services into one object that is passed to
 * the functions working on assets. Callers supply all of them except the timer, which is optional.
 */
import type { HttpClient } from '@velmora/core/http/http-client';
import type { FileUpload, PictureWork } from '@velmora/core/platform/platform-interfaces';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import type { FavoriteStore } from '../favorite/favorite-store';
import type { Notify } from '../frame/media-editor-notify';
import type { AssetSelectionStore } from './asset-selection-store';
import type { AssetStore } from './asset-store';

/** What the functions that change assets and favourites need. */
export interface AssetWork {
  assets: AssetStore;
  favorites: FavoriteStore;
  selection: AssetSelectionStore;
  http: HttpClient;
  say: Notify;
  pictureWork: PictureWork;
  fileUpload: FileUpload;
  after: Timers['after'];
}

export type AssetWorkParts = Omit<AssetWork, 'after'> & Partial<Pick<AssetWork, 'after'>>;

/**
 * The system timer is used if `after` is left out or undefined. Tests pass their own to control
 * when failed cards disappear.
 */
export function createAssetWork({ after = systemTimers.after, ...parts }: AssetWorkParts): AssetWork {
  return { ...parts, after };
}
