import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { useCallback, useContext } from 'react';
import { PlatformContext } from '../platform/platform-context';

/**
 * Must be called before a component navigates by itself, because it asks the person if unsaved work would be lost. Call
 * the returned function in the event handler, and not after the address has changed.
 *
 * Pass false for `byScreen` if the person follows a link. From a dialog, that loses what was typed there. A dialog that
 * navigates by itself has already saved its text.
 */
export function useMayLeave(byScreen = true): (to: string) => true | Promise<boolean> {
  const { askToConfirm } = useContext(PlatformContext);
  return useCallback(
    (to) => !askToConfirm || pageUnsavedWork.mayLeave({ to, byScreen }, askToConfirm),
    [askToConfirm, byScreen],
  );
}
