import { whyNotPinned } from '@velmora/core/workflow/pinned-data/pin-draft';
import type { PinnedData } from '../graph/pinned-data';
import type { NodeRunStore } from './node-run';

export const PIN_NOT_REPLACED = '這次的輸出太多，網站只存了前面一部分，所以沒有覆蓋原本的釘選資料。';

/** Shown if the person has typed or removed pinned data during the run. */
export const PIN_CHANGED = '執行期間釘選資料改過了，所以沒有用這次的輸出覆蓋。';

/**
 * Runs a node after the person has pressed 「執行」 in the dialog 「更新釘選資料」. If `cover` is true, the output of the node
 * replaces its pinned data. This only happens after a successful run, because otherwise the pinned data would be replaced
 * by nothing.
 */
export async function runPinnedNode(
  nodeRun: Pick<NodeRunStore, 'getState' | 'setState'>,
  pins: Pick<PinnedData, 'pin' | 'isPinned' | 'isCut' | 'watch'>,
  cover: boolean,
): Promise<void> {
  const running = nodeRun.getState().run();
  // If the node was renamed, `run` has just saved its new name. So its pinned data is now found under that name.
  const isUnchanged = pins.watch();
  const success = await running;
  if (!cover || !success) return;
  const { nodeName, itemLists, truncated } = success;
  const wouldLose = truncated && pins.isPinned(nodeName) && !pins.isCut(nodeName);
  const why = !isUnchanged(nodeName) ? PIN_CHANGED : wouldLose ? PIN_NOT_REPLACED : whyNotPinned(itemLists);
  if (why) nodeRun.setState({ error: why });
  else pins.pin(nodeName, itemLists, truncated);
}
