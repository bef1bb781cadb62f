import type { HttpClient } from '@velmora/core/http/http-client';
import { createAssetFromPicture } from '@velmora/core/media-editor/asset/asset-uploads';
import type { FileUpload } from '@velmora/core/platform/platform-interfaces';

export interface PictureKeeping {
  http: HttpClient;
  fileUpload: FileUpload;
  /** Reads the 資源 list again. It never rejects. */
  reloadAssets(): Promise<void>;
}

/** Keeps what the image editor drew as a permanent asset. `image` is base64. Rejects when it was not kept. */
export async function keepEditedPicture(
  { http, fileUpload, reloadAssets }: PictureKeeping,
  image: string,
): Promise<void> {
  await createAssetFromPicture(http, fileUpload, { image });
  await reloadAssets();
}
