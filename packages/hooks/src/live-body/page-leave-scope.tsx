import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { HttpClientContext, useHttpClient } from '../http/http-client-context';
import { PageServicesContext } from '../page/page-services-context';
import { useConnectivity } from '../platform/connectivity-context';
import { useLatest } from '../shared/use-latest';
import { outlivingThePage } from './outliving-the-page';
import { createPageLeave, type PageLeave } from './page-leave';
import { backgroundSenderOf } from './use-background-sender';

const PageLeaveContext = createContext<PageLeave | null>(null);

/** Notices when the page is hidden or closed, and provides an HTTP client whose requests are finished after that. */
export function PageLeaveScope({ children }: { children: ReactNode }) {
  const http = useHttpClient();
  const page = useContext(PageServicesContext);
  const sender = page && backgroundSenderOf(page);
  const [leave] = useState(() => createPageLeave(() => sender?.hasSignedOut() === true));
  const outliving = useMemo(() => outlivingThePage(http, leave.isLeaving), [http, leave]);
  useEffect(() => leave.watch(window), [leave]);

  return (
    <PageLeaveContext value={leave}>
      <HttpClientContext value={outliving}>{children}</HttpClientContext>
    </PageLeaveContext>
  );
}

/** Null outside of a `PageLeaveScope`. Closing the window then sends no changes. */
export const usePageLeave = () => useContext(PageLeaveContext);

/** `send` is called as a listener of `onLeave`. */
export function useSendOnPageLeave(send: (isClosing: boolean) => unknown): void {
  const leave = usePageLeave();
  const latest = useLatest(send);
  useEffect(() => leave?.onLeave((isClosing) => latest.read()(isClosing)), [leave, latest]);
}

/**
 * If `holds` is a function, it is called before the page is closed and before a sign-out. `cannotSend` is true if nothing
 * can be sent any more, because of a sign-out or because the site cannot be reached.
 */
export function useAskBeforeLeaving(holds: boolean | ((cannotSend: boolean) => boolean)): void {
  const leave = usePageLeave();
  const connectivity = useConnectivity();
  useEffect(
    () =>
      leave?.askBeforeLeavingIf((isSignOut) =>
        typeof holds === 'function' ? holds(isSignOut || !connectivity.isOnline()) : holds,
      ),
    [leave, connectivity, holds],
  );
}
