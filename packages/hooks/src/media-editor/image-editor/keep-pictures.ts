import { logError } from '@velmora/core/http/log-error';
import { readAssets } from '@velmora/core/media-editor/asset/asset-requests';
import type { AssetLists } from '../asset/asset-reads';
import type { AssetState } from '../asset/asset-store';
import { keepUsedAsset } from '../asset/keep-used-asset';

/** Makes an asset permanent that is used in a design. Never rejects. */
export async function keepAssetOfDesign({ http, assets }: AssetLists<AssetState>, id: string): Promise<void> {
  const kept = await keepUsedAsset(http, id);
  if (kept) assets.getState().replace(kept);
}

/** Makes the asset of a picture permanent if only the address of the picture is known. Never rejects. */
export async function keepPictureOfDesign(lists: AssetLists<AssetState>, url: string): Promise<void> {
  try {
    for (let page = 1, last = 1; page <= last; page += 1) {
      const params = { filter: 'temporary', type: 'image', page } as const;
      const { data, meta } = await readAssets(lists.http, params, { isPatient: true });
      last = meta.last_page;
      const asset = data.find(({ image_url }) => image_url === url);
      if (asset) return await keepAssetOfDesign(lists, asset.id);
    }
  } catch (error) {
    logError('Failed to keep the picture of a design:', error);
  }
}
