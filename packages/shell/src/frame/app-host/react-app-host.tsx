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
  /** Called once the app is drawn, or the screen that says that it failed, with the element that contains it. */
  onMounted(element: HTMLElement): void;
  /** Whether the app's leave animation is running. It continues even if the address changes back to this app. */
  switchPending?: boolean;
  /** Reloads the page. Offered if an app's code could not be loaded, or if the app fails more than once. */
  reload(): void;
}

/**
 * Draws one app. While the app leaves, it keeps its own last address, so that it looks the same until the animation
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

  // React may show what has just loaded up to 300 ms late, unless the component above it is rendered again.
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
        // The browser remembers a failed `import()` until the page is reloaded, so trying again does not help.
        <AppFailed onRetry={reload} />
      ) : (
        <AppFailed
          onRetry={() => setAttempt({ ...lazyAppOf(entry), retries: retries + 1 })}
          onReload={retries > 0 ? reload : undefined}
        />
      )}
    </>
  );
  // If an app was still loading when the address changed to another app, it is not drawn any more. Its first redirect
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
    // An app that is leaving accepts no more typing or clicks, because nothing would save the text. A text box that saves
    // when it loses the focus does so now.
    <div ref={setBox} inert={!isOwn} className="h-full">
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
 * Hides the shell's route from the app. Inside a data route, `useNavigate` would use the router directly and ignore
 * the navigation that the app was given.
 */
const NO_ROUTE = { outlet: null, matches: [], isDataRoute: false };

function useOwnNavigation(app: WorkspaceAppName, switchPending: boolean) {
  const outer = useContext(NavigationContext);
  const router = useContext(DataRouterContext)?.router ?? null;
  const isLeaving = useLatest(switchPending);
  const [isGone] = useState(() => holdValue(false));

  // Work that an app has started may end with a redirect after the app is gone. The address may then belong to a
  // newer opening of the same app.
  useEffect(() => {
    isGone.set(false);
    return () => isGone.set(true);
  }, [isGone]);

  return useMemo(
    () => ownAddressNavigation(outer, router, app, () => isGone.read() || isLeaving.read()),
    [outer, router, app, isGone, isLeaving],
  );
}
