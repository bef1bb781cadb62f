import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { useCallback, useContext } from 'react';
import { PlatformContext } from '../platform/platform-context';

/**
 * Asks before a move that a screen makes by itself, if it would lose unsaved work. Call it in the event handler, never
 * because the address has changed: whoever changed it has asked already.
 */
export function useMayLeave(): (to: string) => true | Promise<boolean> {
  const { askToConfirm } = useContext(PlatformContext);
  return useCallback(
    (to) => !askToConfirm || pageUnsavedWork.mayLeave({ to, byScreen: true }, askToConfirm),
    [askToConfirm],
  );
}
