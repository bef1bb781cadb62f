import type { HttpClient } from '@velmora/core/http/http-client';
import { readAssets } from '@velmora/core/media-editor/asset/asset-requests';
import {
  type AssetList,
  type AssetQuery,
  hasMoreAssets,
  isListInForce,
  nextAssetPage,
} from './asset-list-slice';
import type { AssetState } from './asset-store';

export interface AssetLists<State extends AssetList = AssetList> {
  assets: { getState(): State };
  http: HttpClient;
}

/** Reads the first page again, with the filter and kind that `options` names, or else the last ones. */
export async function loadAssets({ assets, http }: AssetLists, options?: Partial<AssetQuery>): Promise<void> {
  const list = assets.getState();
  const query = list.pickQuery(options);
  list.beginRead('first');
  let outcome: 'failed' | undefined;
  try {
    const page = await readAssets(http, { ...list.reads, ...query });
    if (isInForce(query, assets.getState())) list.takePage('first', page);
  } catch (error) {
    console.error('Failed to load assets:', error);
    outcome = 'failed';
  }
  // When the query has changed, the read that changed it clears the flag.
  if (isInForce(query, assets.getState())) list.endRead('first', outcome);
}

export async function loadMoreAssets({ assets, http }: AssetLists): Promise<void> {
  const list = assets.getState();
  // After a pick of another filter, the old rows stay until its first page was read. If that read failed, the next page
  // of the new filter must not be put under them.
  if (list.isLoading || list.isLoadingMore || !hasMoreAssets(list) || !isListInForce(list)) return;
  const query = { filter: list.filter, type: list.type };
  list.beginRead('more');
  // A first page that lands meanwhile begins the list anew. This one would then leave a gap in it.
  const isSameList = () => assets.getState().listed === list.listed && isInForce(query, assets.getState());
  let outcome: 'failed' | undefined;
  try {
    const page = await readAssets(http, { ...list.reads, ...query, page: nextAssetPage(list) });
    if (!isSameList()) return;
    list.takePage('more', page);
  } catch (error) {
    console.error('Failed to load more assets:', error);
    if (!isSameList()) return;
    outcome = 'failed';
  }
  list.endRead('more', outcome);
}

/** A pick of the filter that is set already reads nothing. */
export function pickAssetFilter(lists: AssetLists, filter: string): void {
  if (filter !== lists.assets.getState().filter) void loadAssets(lists, { filter });
}

/** Reads the site's numbers again and leaves the rows as they are shown. */
export async function refreshAssetCounts({ assets, http }: AssetLists<AssetState>): Promise<void> {
  const { reads, filter, type, takeCounts, beginCountRead } = assets.getState();
  const isNewest = beginCountRead();
  try {
    const { meta } = await readAssets(http, { ...reads, filter, type, perPage: 1 });
    if (isNewest() && isInForce({ filter, type }, assets.getState())) takeCounts(meta);
  } catch (error) {
    console.error('Failed to refresh asset counts:', error);
  }
}

function isInForce(query: AssetQuery, list: AssetQuery): boolean {
  return query.filter === list.filter && query.type === list.type;
}
