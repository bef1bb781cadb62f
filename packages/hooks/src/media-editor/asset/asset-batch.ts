import { refreshAssetCounts } from './asset-reads';
import { deleteFromSite, placeOnSite } from './asset-changes';
import type { AssetWork } from './asset-work';

/** 分類: puts the picked assets into a favourite, or with null takes each out of its own. */
export function batchAssignToFavorite(work: AssetWork, favoriteId: string | null): Promise<void> {
  return changeEachPick(work, {
    async change(id) {
      await placeOnSite(work.http, id, favoriteId);
      work.assets.getState().placeIn(id, favoriteId);
    },
    failureLog: 'Failed to assign asset:',
    doneWords: (count) => `已將 ${count} 個資源移至蒐藏庫`,
  });
}

export function batchDelete(work: AssetWork): Promise<void> {
  return changeEachPick(work, {
    async change(id) {
      await deleteFromSite(work.http, id);
      work.assets.getState().drop(id);
    },
    failureLog: 'Failed to delete asset:',
    doneWords: (count) => `已刪除 ${count} 個資源`,
  });
}

interface BatchChange {
  change(id: string): Promise<void>;
  failureLog: string;
  doneWords(count: number): string;
}

/** One after another, so that the grid shows them go. When none went, the picks stay for another try. */
async function changeEachPick(
  work: AssetWork,
  { change, failureLog, doneWords }: BatchChange,
): Promise<void> {
  let done = 0;
  const { selected, release } = work.selection.getState();
  for (const id of selected) {
    try {
      await change(id);
      done += 1;
    } catch (error) {
      console.error(failureLog, id, error);
    }
  }
  if (done === 0) return;
  work.say(doneWords(done), 'success');
  release(selected);
  await refreshAssetCounts(work);
}
