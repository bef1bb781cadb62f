import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { HttpClientContext, useHttpClient } from '../http/http-client-context';
import { PageServicesContext } from '../page/page-services-context';
import { useLatest } from '../shared/use-latest';
import { outlivingThePage } from './outliving-the-page';
import { createPageLeave, type PageLeave } from './page-leave';
import { owedSendsOf } from './use-owed-sends';

export const PageLeaveContext = createContext<PageLeave | null>(null);

/** Watches the window's page for the parts inside, and gives them a client whose writes outlive that page. */
export function PageLeaveScope({ children }: { children: ReactNode }) {
  const http = useHttpClient();
  const page = useContext(PageServicesContext);
  const owed = page && owedSendsOf(page);
  const [leave] = useState(() => createPageLeave(() => owed?.isGivenUp() === true));
  const outliving = useMemo(() => outlivingThePage(http, leave.isLeaving), [http, leave]);
  useEffect(() => leave.watch(window), [leave]);

  return (
    <PageLeaveContext value={leave}>
      <HttpClientContext value={outliving}>{children}</HttpClientContext>
    </PageLeaveContext>
  );
}

/** Null where no screen watches. The parts then send only as they close. */
export const usePageLeave = () => useContext(PageLeaveContext);

export function useSendAsThePageLeaves(send: (going: boolean) => void): void {
  const leave = usePageLeave();
  const latest = useLatest(send);
  useEffect(() => leave?.onLeave((going) => latest.read()(going)), [leave, latest]);
}

/** A function is asked at the moment of the unload. */
export function useHoldThePageBack(holds: boolean | ((isSignOut: boolean) => boolean)): void {
  const leave = usePageLeave();
  useEffect(() => leave?.holdBack(typeof holds === 'function' ? holds : () => holds), [leave, holds]);
}
