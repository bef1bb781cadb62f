import { logError } from '@velmora/core/http/log-error';
import { untilAnswered } from '@velmora/core/http/until-answered';
import { keepAsset, readAssets } from '@velmora/core/media-editor/asset/asset-requests';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import type { AssetLists } from '../asset/asset-reads';
import type { AssetState } from '../asset/asset-store';

/**
 * Makes an asset permanent that is used in a design. Designs only contain the addresses of their pictures, and the site
 * deletes temporary assets after seven days. So without a connection, this is tried again until the site responds.
 * Never rejects.
 */
export async function keepAssetOfDesign(
  { http, assets }: AssetLists<AssetState>,
  id: string,
  timers: Pick<Timers, 'after'> = systemTimers,
): Promise<void> {
  try {
    assets.getState().replace(await untilAnswered(() => keepAsset(http, id), { tries: Infinity, timers }));
  } catch (error) {
    logNotKept(error);
  }
}

/** Makes the asset of a picture permanent if only the address of the picture is known. Never rejects. */
export async function keepPictureOfDesign(
  lists: AssetLists<AssetState>,
  url: string,
  timers: Pick<Timers, 'after'> = systemTimers,
): Promise<void> {
  try {
    for (let page = 1, last = 1; page <= last; page += 1) {
      const read = () => readAssets(lists.http, { filter: 'temporary', type: 'image', page });
      const { data, meta } = await untilAnswered(read, { tries: Infinity, timers });
      last = meta.last_page;
      const asset = data.find(({ image_url }) => image_url === url);
      if (asset) return await keepAssetOfDesign(lists, asset.id, timers);
    }
  } catch (error) {
    logNotKept(error);
  }
}

const logNotKept = (error: unknown) => logError('Failed to keep the picture of a design:', error);
