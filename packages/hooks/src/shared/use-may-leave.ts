import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { useCallback, useContext } from 'react';
import { PlatformContext } from '../platform/platform-context';

/**
 * Must be called before a component navigates by itself, because it asks the person if unsaved work would be lost. Call
 * the returned function in the event handler, and not after the address has changed.
 *
 * `byScreen` must be false for a link. In a dialog, it also loses what was typed there. The move of a dialog that has
 * just saved its text does not.
 */
export function useMayLeave(byScreen = true): (to: string) => true | Promise<boolean> {
  const { askToConfirm } = useContext(PlatformContext);
  return useCallback(
    (to) => !askToConfirm || pageUnsavedWork.mayLeave({ to, byScreen }, askToConfirm),
    [askToConfirm, byScreen],
  );
}
