import { whyNotPinned } from '@velmora/core/workflow/pinned-data/pin-draft';
import type { PinnedDataDoor } from '../graph/pinned-data';
import type { NodeRunStore } from './node-run';

/**
 * 「執行」 of 「更新釘選資料」. With `cover`, what the node gave out becomes its new pin, but only if it worked: after a
 * run that broke, an empty pin would take the place of the old one.
 */
export async function runOverPin(
  nodeRun: Pick<NodeRunStore, 'getState' | 'setState'>,
  pins: Pick<PinnedDataDoor, 'pin'>,
  cover: boolean,
): Promise<void> {
  const success = await nodeRun.getState().run();
  if (!cover || !success) return;
  const why = whyNotPinned(success.lines);
  if (why) nodeRun.setState({ error: why });
  else pins.pin(success.nodeName, success.lines);
}
