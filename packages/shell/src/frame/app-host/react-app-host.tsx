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
import { AppFailed } from '../../screens/app-failed';
import { AppLeavingContext } from '@velmora/hooks/shared/app-leaving-context';
import type { WorkspaceAppEntry, WorkspacePage, WorkspaceServices } from '../../services/services';
import { WorkspacePageContext } from '../../services/workspace-page-context';
import { WorkspaceServicesContext } from '../../services/workspace-services-context';
import { AppDrawn } from './app-drawn';
import { AppFaultBoundary } from './app-fault-boundary';
import { AppNotLoadedError, lazyAppOf } from './lazy-app-of';
import { LoadingBarWhileLoading } from '../loading-bar/loading-bar-while-loading';
import { isAddressOf, ownAddressNavigation } from './own-address-navigation';
import { usePageTitle } from './use-page-title';

export interface ReactAppHostProps {
  entry: WorkspaceAppEntry;
  app: WorkspaceAppName;
  page: WorkspacePage;
  services: WorkspaceServices;
  /** Called once the app is on the screen, with the box that it is drawn in. */
  onMounted(element: HTMLElement): void;
  /** The app's leave motion is under way. It goes on even when the address names the app again. */
  switchPending?: boolean;
  /** Loads the page again: the way out when an app's code did not load, or it fails more than once. */
  reload(): void;
}

/**
 * Draws one app. While the app leaves, it stays at its own last address, so that it looks the same until the motion
 * ends, and it can no longer change the address.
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

  // React may show what has just loaded up to 300 ms late, unless the component above it is drawn again.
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
        // The browser remembers a failed `import()` until the page is loaded again, so only a reload helps.
        <AppFailed onRetry={reload} />
      ) : (
        <AppFailed
          onRetry={() => setAttempt({ ...lazyAppOf(entry), retries: retries + 1 })}
          onReload={retries > 0 ? reload : undefined}
        />
      )}
    </>
  );
  // An app that was still loading when the address moved on is not drawn any more: the redirect that it begins with
  // would overwrite the address of the next app.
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

/**
 * Hides the shell's route from the app: inside a data route, `useNavigate` goes straight to the router and ignores the
 * navigation that the app is given.
 */
const NO_ROUTE = { outlet: null, matches: [], isDataRoute: false };

function useOwnNavigation(app: WorkspaceAppName, switchPending: boolean) {
  const outer = useContext(NavigationContext);
  const router = useContext(DataRouterContext)?.router ?? null;
  const isLeaving = useLatest(switchPending);
  const [isGone] = useState(() => holdValue(false));

  // Work that an app began may still end in a redirect after the app has gone, when its address may belong to a newer
  // opening of it.
  useEffect(() => {
    isGone.take(false);
    return () => isGone.take(true);
  }, [isGone]);

  return useMemo(
    () => ownAddressNavigation(outer, router, app, () => isGone.read() || isLeaving.read()),
    [outer, router, app, isGone, isLeaving],
  );
}
