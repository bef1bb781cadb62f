import { keepAsset, readAssets } from '@velmora/core/media-editor/asset/asset-requests';
import type { AssetLists } from '../asset/asset-reads';
import type { AssetState } from '../asset/asset-store';

/**
 * Makes an asset permanent that is used in a design. Designs only contain the addresses of their pictures, and the site
 * deletes temporary assets after seven days. Never rejects.
 */
export async function keepAssetOfDesign({ http, assets }: AssetLists<AssetState>, id: string): Promise<void> {
  try {
    assets.getState().replace(await keepAsset(http, id));
  } catch (error) {
    logNotKept(error);
  }
}

/** Makes the asset of a picture permanent if only the address of the picture is known. Never rejects. */
export async function keepPictureOfDesign(lists: AssetLists<AssetState>, url: string): Promise<void> {
  try {
    for (let page = 1, last = 1; page <= last; page += 1) {
      const { data, meta } = await readAssets(lists.http, { filter: 'temporary', type: 'image', page });
      last = meta.last_page;
      const asset = data.find(({ image_url }) => image_url === url);
      if (asset) return await keepAssetOfDesign(lists, asset.id);
    }
  } catch (error) {
    logNotKept(error);
  }
}

const logNotKept = (error: unknown) => console.error('Failed to keep the picture of a design:', error);
