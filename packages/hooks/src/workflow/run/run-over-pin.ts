import { whyNotPinned } from '@velmora/core/workflow/pinned-data/pin-draft';
import type { PinnedDataDoor } from '../graph/pinned-data';
import type { NodeRunStore } from './node-run';

export const PIN_KEPT_WHOLE = '這次的輸出太多，網站只存了前面一部分，所以沒有覆蓋原本的釘選資料。';

/**
 * 「執行」 of 「更新釘選資料」. With `cover`, what the node gave out becomes its new pin, but only if it worked: after a
 * run that broke, an empty pin would take the place of the old one.
 */
export async function runOverPin(
  nodeRun: Pick<NodeRunStore, 'getState' | 'setState'>,
  pins: Pick<PinnedDataDoor, 'pin' | 'isPinned' | 'isCut'>,
  cover: boolean,
): Promise<void> {
  const success = await nodeRun.getState().run();
  if (!cover || !success) return;
  const { nodeName, lines, truncated } = success;
  const wouldLose = truncated && pins.isPinned(nodeName) && !pins.isCut(nodeName);
  const why = wouldLose ? PIN_KEPT_WHOLE : whyNotPinned(lines);
  if (why) nodeRun.setState({ error: why });
  else pins.pin(nodeName, lines, truncated);
}
