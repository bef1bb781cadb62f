import { UNSAVED_BOX_QUESTION } from '@velmora/core/settings/settings-words';
import { awaitsBlocks } from '@velmora/core/web/document/late-blocks';
import type { RowModal } from '@velmora/hooks/custom-data/row-modal/row-modal';
import { PlatformContext } from '@velmora/hooks/platform/platform-context';
import { useCallback, useContext, type RefObject } from 'react';

/** Asks before a row's dialog closes while an upload or the like is still on its way into it. */
export function useCloseWithLateBlocks(
  card: RefObject<HTMLElement | null>,
  { close }: Pick<RowModal, 'close'>,
) {
  const { askToConfirm } = useContext(PlatformContext);
  const mayStopBlocks = useCallback(
    async () => !askToConfirm || !awaitsBlocks(card.current) || askToConfirm.ask(UNSAVED_BOX_QUESTION),
    [askToConfirm, card],
  );
  const requestClose = useCallback(async () => {
    if (await mayStopBlocks()) await close.requestClose();
  }, [mayStopBlocks, close]);
  return { mayStopBlocks, requestClose };
}
