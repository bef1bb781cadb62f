import { closeWithPage } from '@velmora/core/web/leave/dialogs-of-page';
import { useEffect } from 'react';
import { useLatest } from './use-latest';

/**
 * Calls `close` if the person goes back or forward to another page while the dialog is open, because the dialog belongs
 * to the page for which it was opened. They were asked about unsaved text before.
 */
export function useCloseWithPage(close: () => void, closes = true): void {
  const latest = useLatest(close);
  useEffect(() => (closes ? closeWithPage(() => latest.read()()) : undefined), [closes, latest]);
}
