import { type LoadMoreOptions, useLoadMore } from '@velmora/app-shared/layout/use-load-more';
import { ASSETS_LOADING } from '@velmora/core/media-editor/asset/asset-words';
import { hasMoreAssets } from '@velmora/hooks/media-editor/asset/asset-list-slice';
import { loadMoreAssets } from '@velmora/hooks/media-editor/asset/asset-reads';
import { useAssetList } from '@velmora/hooks/media-editor/asset/use-asset-list';
import { useAssetWork } from '@velmora/hooks/media-editor/asset/use-asset-work';
import { Spinner } from '@velmora/ui/status/spinner';
import { AssetsFailed } from './assets-failed';

/** The marker at the end of the grid. More assets are read when it comes near the view. */
export function LaterAssets({ rootMargin = '400px 0px' }: Partial<Pick<LoadMoreOptions, 'rootMargin'>>) {
  const work = useAssetWork();
  const hasMore = useAssetList(work.assets, hasMoreAssets);
  const isReading = useAssetList(work.assets, ({ isLoadingMore }) => isLoadingMore);
  const hasFailed = useAssetList(work.assets, ({ failedRead }) => failedRead !== null);
  const rows = useAssetList(work.assets, ({ assets }) => assets);
  const mark = useLoadMore({
    rootMargin,
    onReach: () => void loadMoreAssets(work),
    batchKey: rows,
    scrollBox,
  });

  if (!hasMore && !isReading) return null;
  return (
    <div ref={mark} data-test="assets-end" className="min-h-10 text-xs text-muted">
      {isReading && (
        <p role="status" className="flex h-10 items-center justify-center gap-2">
          <Spinner size="4" tone="quiet" />
          {ASSETS_LOADING}
        </p>
      )}
      {/* In a tall window the marker never leaves the view, so only this button repeats the failed read. */}
      {hasFailed && <AssetsFailed onRetry={loadMoreAssets} />}
    </div>
  );
}

function scrollBox(mark: Element): Element | null {
  let box = mark.parentElement;
  while (box && getComputedStyle(box).overflowY !== 'auto') box = box.parentElement;
  return box;
}
