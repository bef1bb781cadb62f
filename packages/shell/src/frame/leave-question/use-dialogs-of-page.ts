import { closerOfDialogs, nextMove } from '@velmora/core/web/leave/dialogs-of-page';
import { useEffect, useLayoutEffect, useRef } from 'react';
import { useLocation, useNavigationType } from 'react-router';

/**
 * Closes the dialogs that were opened for another page when the person goes back or forward, or follows an alert or a
 * system menu. If the app itself changes the address, its dialogs stay.
 */
export function useDialogsOfPage(): void {
  const location = useLocation();
  const type = useNavigationType();
  const seenPath = useRef(location.pathname);
  const close = useRef<() => void>(null);
  // A layout effect comes before the effects in which the next page opens a dialog of its own.
  useLayoutEffect(() => {
    const isByPerson = type === 'POP' || nextMove.isFromOutside;
    nextMove.isFromOutside = false;
    close.current = isByPerson && location.pathname !== seenPath.current ? closerOfDialogs() : null;
    seenPath.current = location.pathname;
  }, [location, type]);
  // Runs after the apps have closed the dialogs that depend on the address. If one of these were closed here, it would
  // change the address again.
  useEffect(() => {
    if (close.current) queueMicrotask(close.current);
  }, [location, type]);
}
