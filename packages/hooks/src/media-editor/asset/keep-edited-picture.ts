import type { HttpClient } from '@velmora/core/http/http-client';
import { createAssetFromPicture } from '@velmora/core/media-editor/asset/asset-uploads';
import type { FileUpload } from '@velmora/core/platform/platform-interfaces';

/** What `keepEditedPicture` needs. */
export interface PictureKeeping {
  http: HttpClient;
  fileUpload: FileUpload;
  /** Reads the list of 資源 again. It never rejects. */
  reloadAssets(): Promise<void>;
}

/** Stores a picture from the image editor as a permanent asset. `image` is base64. Rejects if that fails. */
export async function keepEditedPicture(
  { http, fileUpload, reloadAssets }: PictureKeeping,
  image: string,
): Promise<void> {
  await createAssetFromPicture(http, fileUpload, { image });
  await reloadAssets();
}
