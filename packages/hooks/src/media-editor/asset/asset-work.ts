import type { HttpClient } from '@velmora/core/http/http-client';
import type { FileUpload, PictureWork } from '@velmora/core/platform/platform-interfaces';
import { systemTimers } from '@velmora/core/time/timers';
import type { AssetStore } from './asset-store';

/** Everything that a flow of the 資源 tab is handed. */
export interface AssetWork {
  assets: AssetStore;
  http: HttpClient;
  say(words: string, kind: 'success' | 'error'): void;
  pictureWork: PictureWork;
  fileUpload: FileUpload;
  after(ms: number, run: () => void): void;
}

export type AssetWorkParts = Omit<AssetWork, 'after'> & Partial<Pick<AssetWork, 'after'>>;

export function createAssetWork({ after = systemTimers.after, ...parts }: AssetWorkParts): AssetWork {
  return { ...parts, after };
}
