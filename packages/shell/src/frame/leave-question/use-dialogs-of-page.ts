import { closerOfDialogs } from '@velmora/core/web/leave/dialogs-of-page';
import { lateResults } from '@velmora/core/web/press/late-results';
import { useEffect, useLayoutEffect, useRef } from 'react';
import { useLocation, useNavigationType } from 'react-router';

/**
 * Closes the dialogs that were opened for another page when the person goes back or forward, or follows an alert or a
 * system menu. If the app itself changes the address, its dialogs stay.
 */
export function useDialogsOfPage(): void {
  const { pathname } = useLocation();
  const type = useNavigationType();
  const seen = useRef({ pathname, outside: lateResults.outsideNavigations });
  const close = useRef<() => void>(null);
  // A layout effect comes before the effects in which the next page opens a dialog of its own.
  useLayoutEffect(() => {
    const before = seen.current;
    const outside = lateResults.outsideNavigations;
    seen.current = { pathname, outside };
    const hasLeft = pathname !== before.pathname && (type === 'POP' || outside !== before.outside);
    close.current = hasLeft ? closerOfDialogs() : null;
  }, [pathname, type]);
  // By then, the apps have removed the dialogs that depend on the address. Closing those would change it again.
  useEffect(() => {
    if (close.current) queueMicrotask(close.current);
  }, [pathname, type]);
}
