/*
 * Applies one change to each selected asset and sums up the outcome in at most three messages:
 * done, failed and unclear. The exported functions supply only the request and the wording, while
 * the shared loop handles errors, the selection and the closing refresh of the numbers. An error
 * is logged and does not stop the assets after it.
 */
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { logError } from '@velmora/core/http/log-error';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { deleteAsset } from '@velmora/core/media-editor/asset/asset-requests';
import { placeInFavorite, readNumbersAgain } from './asset-changes';
import type { AssetWork } from './asset-work';

/** 分類: moves the selected assets into a favourite. With null, removes each from its favourite. */
export function batchAssignToFavorite(work: AssetWork, favoriteId: string | null): Promise<void> {
  return changeEachPick(work, {
    change: (id) => placeInFavorite(work, id, favoriteId),
    act: '分類',
    failureLog: 'Failed to assign asset:',
    doneWords: (count) => `已將 ${count} 個資源移至蒐藏庫`,
    failedWords: (count) => `${count} 個資源沒有移動，請再試一次`,
  });
}

export function batchDelete(work: AssetWork): Promise<void> {
  return changeEachPick(work, {
    async change(id) {
      await deleteAsset(work.http, id);
      // Runs only after the request has succeeded, so an asset whose deletion failed stays in the
      // grid.
      work.assets.getState().drop(id);
    },
    act: '刪除',
    failureLog: 'Failed to delete asset:',
    doneWords: (count) => `已刪除 ${count} 個資源`,
    failedWords: (count) => `${count} 個資源沒有刪除，請再試一次`,
  });
}

interface BatchChange {
  change(id: string): Promise<void>;
  act: string;
  failureLog: string;
  doneWords(count: number): string;
  failedWords(count: number): string;
}

/**
 * Changes one asset after another, so that the grid shows the progress. If none could be changed, all stay selected for
 * another attempt.
 */
async function changeEachPick(
  work: AssetWork,
  { change, act, failureLog, doneWords, failedWords }: BatchChange,
): Promise<void> {
  let done = 0;
  let unsure = 0;
  // The selection is read once, before the first request. Assets that the person selects while the
  // batch runs are neither changed nor released by it.
  const { selected, release } = work.selection.getState();
  for (const id of selected) {
    try {
      await change(id);
      done += 1;
    } catch (error) {
      logError(failureLog, id, error);
      if (mayHaveBeenDone(error)) unsure += 1;
    }
  }
  if (done > 0) {
    work.say(doneWords(done), 'success');
    // One success is enough to release all assets of this batch, including those that failed.
    release(selected);
  }
  // With three assets, of which one was changed and one got no response, 3 - 1 - 1 leaves one
  // failure.
  const failed = selected.size - done - unsure;
  if (failed > 0) work.say(failedWords(failed), 'error');
  if (unsure > 0) work.say(`${act} ${unsure} 個資源：${NO_RESPONSE_WORDS}`, 'error');
  if (done > 0) await readNumbersAgain(work);
}
