import type { HttpClient } from '@velmora/core/http/http-client';
import { logError } from '@velmora/core/http/log-error';
import { readAssets } from '@velmora/core/media-editor/asset/asset-requests';
import {
  type AssetList,
  type AssetQuery,
  hasMoreAssets,
  isListCurrent,
  nextAssetPage,
} from './asset-list-slice';
import type { AssetState } from './asset-store';

export interface AssetLists<State extends AssetList = AssetList> {
  assets: { getState(): State };
  http: HttpClient;
}

/** Reads the first page. The filter and kind come from `options`, or stay the same. */
export async function loadAssets({ assets, http }: AssetLists, options?: Partial<AssetQuery>): Promise<void> {
  const list = assets.getState();
  const query = list.pickQuery(options);
  const isNewest = list.beginRead('first');
  let outcome: 'failed' | undefined;
  try {
    const page = await readAssets(http, { ...list.reads, ...query });
    if (isNewest()) list.addRows('first', page);
  } catch (error) {
    logError('Failed to load assets:', error);
    outcome = 'failed';
  }
  // If a newer read has begun, that one clears the loading flag.
  if (isNewest()) list.endRead('first', outcome);
}

export async function loadMoreAssets({ assets, http }: AssetLists): Promise<void> {
  const list = assets.getState();
  // After the filter was changed, the old rows stay visible until the first page has been read. If that fails, the next
  // page of the new filter must not be added to them.
  if (list.isLoading || list.isLoadingMore || !hasMoreAssets(list) || !isListCurrent(list)) return;
  const query = { filter: list.filter, type: list.type };
  // If the first page is read again meanwhile, this later page would leave a gap in the new list.
  const isNewest = list.beginRead('more');
  let outcome: 'failed' | undefined;
  try {
    const page = await readAssets(http, { ...list.reads, ...query, page: nextAssetPage(list) });
    if (!isNewest()) return;
    list.addRows('more', page);
  } catch (error) {
    logError('Failed to load more assets:', error);
    if (!isNewest()) return;
    outcome = 'failed';
  }
  list.endRead('more', outcome);
}

/** Does nothing if the filter is already selected. */
export function pickAssetFilter(lists: AssetLists, filter: string): void {
  if (filter !== lists.assets.getState().filter) void loadAssets(lists, { filter });
}

/** Reads only the numbers of assets again. The rows stay as they are. */
export async function refreshAssetCounts({ assets, http }: AssetLists<AssetState>): Promise<void> {
  const { reads, filter, type, setAssetCounts, beginCountRead } = assets.getState();
  const isNewest = beginCountRead();
  try {
    const { meta } = await readAssets(http, { ...reads, filter, type, perPage: 1 });
    if (isNewest() && isSameQuery({ filter, type }, assets.getState())) setAssetCounts(meta);
  } catch (error) {
    logError('Failed to refresh asset counts:', error);
  }
}

function isSameQuery(query: AssetQuery, list: AssetQuery): boolean {
  return query.filter === list.filter && query.type === list.type;
}
