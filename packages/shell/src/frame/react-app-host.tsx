import type { WorkspaceAppName } from '@velmora/core/workspace/workspace-apps';
import { holdValue } from '@velmora/hooks/shared/hold-value';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { Suspense, useContext, useEffect, useMemo, useReducer, useState } from 'react';
import {
  Route,
  Routes,
  UNSAFE_DataRouterContext as DataRouterContext,
  UNSAFE_LocationContext as LocationContext,
  UNSAFE_NavigationContext as NavigationContext,
  UNSAFE_RouteContext as RouteContext,
} from 'react-router';
import { AppFailed } from '../screens/app-failed';
import { AppLeavingContext } from '../services/app-leaving-context';
import type { WorkspaceAppEntry, WorkspacePage, WorkspaceServices } from '../services/services';
import { WorkspacePageContext } from '../services/workspace-page-context';
import { WorkspaceServicesContext } from '../services/workspace-services-context';
import { AppDrawn } from './app-drawn';
import { AppFaultBoundary } from './app-fault-boundary';
import { AppNotLoadedError, lazyAppOf } from './lazy-app-of';
import { LoadingBarWhileLoading } from './loading-bar-while-loading';
import { isAddressOf, ownAddressNavigation } from './own-address-navigation';
import { usePageTitle } from './use-page-title';

export interface ReactAppHostProps {
  entry: WorkspaceAppEntry;
  app: WorkspaceAppName;
  page: WorkspacePage;
  services: WorkspaceServices;
  /** Called once the app is on the screen, with the box that it is drawn in. */
  onMounted(element: HTMLElement): void;
  /** The shell plays this app out, even when the address names it again. */
  switchPending?: boolean;
  /** Loads the page again: the way out when an app's code did not load, or it fails more than once. */
  reload(): void;
}

/**
 * Draws one app. On its way out it keeps drawing itself at its own last address, so that the motion finds it
 * whole, and writes no address.
 */
export function ReactAppHost(props: ReactAppHostProps) {
  const { entry, app, page, services, onMounted, reload, switchPending = false } = props;
  const [{ App, loaded, retries }, setAttempt] = useState(() => ({ ...lazyAppOf(entry), retries: 0 }));
  const [box, setBox] = useState<HTMLElement | null>(null);
  const [wasDrawn, setWasDrawn] = useState(false);
  const navigation = useOwnNavigation(app, switchPending);

  const address = useContext(LocationContext);
  const isOwn = !switchPending && isAddressOf(app, address.location.pathname);
  const [ownAddress, setOwnAddress] = useState(address);
  if (isOwn && address !== ownAddress) setOwnAddress(address);

  // React keeps back what has just loaded for 300 ms, unless the part above draws again.
  const [, drawAgain] = useReducer((draws: number) => draws + 1, 0);
  useEffect(() => void loaded.then(drawAgain), [loaded]);

  usePageTitle(isOwn ? entry.title : undefined, page.appTitle);

  const tellDrawn = (element: HTMLElement) => {
    if (wasDrawn) return;
    setWasDrawn(true);
    onMounted(element);
  };
  const whileLoading = (
    <>
      <LoadingBarWhileLoading loading={services.loading} />
      {entry.placeholder && <entry.placeholder />}
    </>
  );
  const afterFault = (error: unknown) => (
    <>
      <AppDrawn element={box} onDrawn={tellDrawn} />
      {error instanceof AppNotLoadedError ? (
        // The browser remembers a failed `import()` for as long as the page lives.
        <AppFailed onRetry={reload} />
      ) : (
        <AppFailed
          onRetry={() => setAttempt({ ...lazyAppOf(entry), retries: retries + 1 })}
          onReload={retries > 0 ? reload : undefined}
        />
      )}
    </>
  );
  // An app that still loaded when the address moved on is not drawn any more: the redirect that it begins with
  // would take the address from the next app.
  const drawn = (isOwn || wasDrawn) && (
    <>
      <AppDrawn element={box} onDrawn={tellDrawn} />
      <RouteContext value={NO_ROUTE}>
        <NavigationContext value={navigation}>
          <LocationContext value={ownAddress}>
            <Routes>
              <Route path={`/${app}/*`} element={<App />} />
            </Routes>
          </LocationContext>
        </NavigationContext>
      </RouteContext>
    </>
  );

  return (
    <div ref={setBox} className="h-full">
      <WorkspacePageContext value={page}>
        <WorkspaceServicesContext value={services}>
          <AppLeavingContext value={!isOwn}>
            <AppFaultBoundary key={retries} fallback={afterFault}>
              <Suspense fallback={whileLoading}>{drawn}</Suspense>
            </AppFaultBoundary>
          </AppLeavingContext>
        </WorkspaceServicesContext>
      </WorkspacePageContext>
    </div>
  );
}

/** The app's routes begin anew: under the shell's own route, they would navigate past the app's navigation. */
const NO_ROUTE = { outlet: null, matches: [], isDataRoute: false };

function useOwnNavigation(app: WorkspaceAppName, switchPending: boolean) {
  const outer = useContext(NavigationContext);
  const router = useContext(DataRouterContext)?.router ?? null;
  const isLeaving = useLatest(switchPending);
  const [isGone] = useState(() => holdValue(false));

  // What an app began before it went may still end in a redirect, when its address belongs to a new host.
  useEffect(() => {
    isGone.take(false);
    return () => isGone.take(true);
  }, [isGone]);

  return useMemo(
    () => ownAddressNavigation(outer, router, app, () => isGone.read() || isLeaving.read()),
    [outer, router, app, isGone, isLeaving],
  );
}
