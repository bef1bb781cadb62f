/*
 * Draws the frame around the workspace apps and works out from the address which app belongs in
 * it. The first path segment is checked against the known app names, and the result drives the app
 * switch, the offline check, the title and the catching of early typing. The rail, the
 * notification panel and the question toasts share one navigate function, which asks the current
 * app before the router moves. Signing out has a guard of its own, and the apps receive it through
 * services that are built once and stay the same object.
 */
import { NAVIGATION_APPS } from '@velmora/core/workspace/navigation-apps';
import { isWorkspaceAppName, type WorkspaceAppName } from '@velmora/core/workspace/workspace-apps';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { writeAhead } from '@velmora/core/web/write-ahead';
import { useLinkOpening } from '@velmora/hooks/platform/platform-context';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { type CSSProperties, useContext, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import {
  createPath,
  UNSAFE_DataRouterContext as DataRouterContext,
  useLocation,
  useMatch,
  useNavigate,
} from 'react-router';
import { useStore } from 'zustand';
import { NavigationRail } from '../rail/navigation-rail';
import { NotificationBell } from '../rail/notification-bell';
import { asksForANewItem } from '../new-item-request';
import { NeedsConnection } from '../screens/needs-connection';
import type { WorkspacePage, WorkspaceServices } from '../services/services';
import { useShellServices } from '../services/shell-services-context';
import {
  LateNewReleaseOffer,
  LateNotificationPanel,
  LateToastHost,
  LateWaitingQuestionToasts,
} from './late-part/late-parts';
import { LoadingBar } from './loading-bar/loading-bar';
import { createLateSwitchMotion } from './app-switch/late-switch-motion';
import { ReactAppHost } from './app-host/react-app-host';
import type { ShellOptions, WorkspaceAppList } from './shell-options';
import { useAppAvailability } from './offline/use-app-availability';
import { useAppSwitch } from './app-switch/use-app-switch';
import { useChatBackgroundStart } from './use-chat-background-start';
import { startLate } from './late-part/start-late';
import { useGrayBlocks } from './offline/use-gray-blocks';
import { useNotificationLive } from './use-notification-live';
import { useOfflineKeep } from './offline/use-offline-keep';
import { usePageTitle } from './app-host/use-page-title';
import { useDialogsOfPage } from './leave-question/use-dialogs-of-page';
import { useLostWordsOffer } from './leave-question/use-lost-words-offer';
import { usePopGuard } from './leave-question/use-pop-guard';
import { useScreenLeave, type ScreenLeave } from './leave-question/use-screen-leave';
import { useSignInMarkCheck } from './sign-out/use-sign-in-mark-check';
import { useSignOutRequests } from './sign-out/use-sign-out-requests';

export interface WorkspaceShellProps {
  page: WorkspacePage;
  apps: WorkspaceAppList;
  options: ShellOptions;
}

/**
 * Stands outside the component so that it stays the same function: React detaches and attaches a
 * ref again whenever it gets a new callback, which would start the input support anew at each
 * render.
 */
const withInputSupport = (frame: HTMLElement | null) =>
  frame
    ? startLate(import('./late-part/page-input-support'), ({ addPageInputSupport }) =>
        addPageInputSupport(frame),
      )
    : undefined;

/** The frame that stays on the screen while the person goes from one app to another. */
export function WorkspaceShell({ page, apps, options }: WorkspaceShellProps) {
  const services = useShellServices();
  const { railLayout, notifications, connectivity, reload } = services;
  const { currentUser, pictureAddresses } = page.pageData;
  const linkOpening = useLinkOpening();

  const address = useLocation();
  const firstPart = useMatch('/:app/*')?.params.app;
  // An address without a first segment, or with one that is not an app name, gives null. The hooks
  // below have to accept that.
  const app = isWorkspaceAppName(firstPart) ? firstPart : null;
  // Keeps the same array until the option changes. The extra apps come after the standard ones.
  const railPages = useMemo(
    () => [...NAVIGATION_APPS, ...(options.railAppsAfter ?? [])],
    [options.railAppsAfter],
  );
  const contentInset = useStore(railLayout, (layout) => layout.contentInset);
  const [panelIsOpen, setPanelIsOpen] = useState(false);

  // Two values must be kept apart here: `app` follows the address at once and decides the title,
  // the offline check and the sign-out button, while the content below is drawn from `shownApp`
  // and `appKey`.
  const { shownApp, appKey, switchPending, appShown } = useAppSwitch(
    app,
    createLateSwitchMotion,
    // The person may type into the new item at once.
    asksForANewItem(address.state),
  );
  const availability = useAppAvailability(app, connectivity);
  const leave = useScreenLeave();
  useLostWordsOffer(services.toasts);
  const navigate = useGuardedNavigate(leave);
  const signOut = useGuardedSignOut(leave);
  const latestSignOut = useLatest(signOut);
  // Made in the first render only, so the apps see one unchanging object; a later change of
  // `services.workspace` would not reach it. The sign-out functions therefore read the latest
  // version through `latestSignOut` instead of holding on to that of the first render.
  const [appServices] = useState<WorkspaceServices>(() => ({
    ...services.workspace,
    signOut: () => void latestSignOut.read()(),
    // The `true` skips the question of `maySignOut`, so the caller must have settled the matter of
    // unsaved work itself.
    signOutWithoutAsking: () => void latestSignOut.read()(true),
  }));

  useChatBackgroundStart({ start: services.startChatBackground });
  useGrayBlocks({ pictureAddresses, connectivity, onGrayBlock: services.onGrayBlock });
  useOfflineKeep({ personId: currentUser.id, keep: services.keepOffline });
  useNotificationLive(currentUser.id, services.socket, notifications, connectivity);
  useSignInMarkCheck({ signInCheck: services.signInCheck, reload });
  // Passes no argument, so a request that arrives this way asks the leave question too.
  useSignOutRequests(options.signOutRequests, () => void signOut());
  usePopGuard(leave.popDecider);
  useDialogsOfPage();
  useWritingAheadOfChat(app);
  // An app that waits for a connection is not drawn, so it cannot set the title itself.
  usePageTitle(app && availability === 'needs-connection' ? apps.apps[app]?.title : undefined, page.appTitle);

  // On a phone the expanded rail lies over the page, so it closes before the panel opens.
  const openPanel = () => {
    railLayout.getState().closePhone();
    setPanelIsOpen(true);
  };
  // Is empty while no app is shown or the list has no entry for it. The content area then stays
  // blank.
  const entry = shownApp && apps.apps[shownApp];
  // Only affects the screen that waits for a connection: it offers to sign out at a settings
  // address, but not while the person is impersonating somebody.
  const maySignOutHere = app === 'settings' && currentUser.isImpersonating !== true;

  return (
    <>
      <div
        ref={withInputSupport}
        className="flex h-full"
        style={{ '--navigation-rail-inset': `${contentInset}px` } as CSSProperties}
      >
        <LoadingBar store={services.loadingBar} />
        <NavigationRail
          layout={railLayout}
          currentPath={address.pathname}
          navigate={navigate}
          currentUser={currentUser}
          notification={(expanded) => (
            <NotificationBell notifications={notifications} expanded={expanded} onOpen={openPanel} />
          )}
          railToggle={options.railToggle}
          pages={railPages}
        />
        <div data-test="workspace-route-content" className="min-w-0 flex-1 bg-surface-3">
          {availability === 'needs-connection' ? (
            <NeedsConnection onRetry={reload} onSignOut={maySignOutHere ? () => void signOut() : undefined} />
          ) : (
            shownApp &&
            entry && (
              <ReactAppHost
                key={appKey}
                entry={entry}
                app={shownApp}
                page={page}
                services={appServices}
                onMounted={appShown}
                switchPending={switchPending}
                reload={reload}
              />
            )
          )}
        </div>
        <LateNotificationPanel
          open={panelIsOpen}
          onClose={() => setPanelIsOpen(false)}
          notifications={notifications}
          navigate={navigate}
          openOutside={(outside) => linkOpening.open(outside)}
        />
      </div>
      <LateToastHost store={services.toasts} onAct={() => setPanelIsOpen(false)} />
      <LateWaitingQuestionToasts
        toast={services.workspace.toast}
        path={address.pathname}
        navigate={(to) => void navigate(to)}
      />
      {services.releaseWatch && (
        <LateNewReleaseOffer
          watch={services.releaseWatch}
          toast={services.workspace.toast}
          app={app}
          connectivity={connectivity}
          reload={reload}
        />
      )}
    </>
  );
}

const AI_AGENT = '/ai-agent';
/** The addresses that open with a send box. */
const CHATS = /^\/(conversation\/\w+\/|ai-agent\/conversation|coding\/\w+\/)/;

/** If a link, a notification or a step back leads to a chat of another app, its send box gets what is typed until then. */
function useWritingAheadOfChat(app: WorkspaceAppName | null): void {
  const { pathname } = useLocation();
  // Starts with the app of the first render, so opening the page directly at a chat does not count
  // as a change of app.
  const left = useRef(app);
  // A layout effect runs before the browser paints the new address, which leaves less time in
  // which typed letters could be lost.
  useLayoutEffect(() => {
    // Going from one chat to another within the same app changes `pathname` but ends here.
    if (app === left.current) return;
    left.current = app;
    // After Enter on 上一頁, the focus stays on that button, so that the next Enter goes back further.
    const isOnButton = document.activeElement?.closest('[data-test="title-bar"]');
    // `/ai-agent/conversation/5` and `/conversation/12/` match, while `/conversation/12` without
    // the last slash does not. Plain `/ai-agent` does not match either; `useGuardedNavigate` takes
    // care of it.
    if (CHATS.test(pathname) && !isOnButton && navigator.onLine) writeAhead();
  }, [app, pathname]);
}

/**
 * Returns the function with which the shell's own parts navigate. It returns false if the current app did not let the
 * person leave.
 */
function useGuardedNavigate({ mayMove }: ScreenLeave): (to: string) => Promise<boolean> {
  // Without a data router this is undefined, and the comparison with the current address is left
  // out.
  const router = useContext(DataRouterContext)?.router;
  const move = useNavigate();
  return async (to) => {
    // Compares with the router's address, because the second click of a double click may come before the result of
    // the first one was rendered.
    if (router && to === createPath(router.state.location)) return true;
    // The question comes before `writeAhead`, so that a refused navigation leaves the typing in
    // the current app alone.
    if (!(await mayMove(to))) return false;
    // This app opens with a send box, which takes what is typed until then.
    if (to === AI_AGENT && navigator.onLine) writeAhead();
    // Callers rely on the result: the rail on a phone closes itself only after `true`.
    await move(to);
    return true;
  };
}

/** Every 「登出」 inside the shell uses this. */
function useGuardedSignOut({ maySignOut }: ScreenLeave): (isAsked?: boolean) => Promise<void> {
  const { logOut, notifications } = useShellServices();
  // Holds the function that puts the guard against closing the page back. The cleanup reads it at
  // unmount, not at mount, so it calls the one from the latest sign-out, or the empty function if
  // there was none.
  const guardAtTheEnd = useRef(() => {});
  useEffect(() => () => guardAtTheEnd.current(), []);
  return async (isAsked = false) => {
    if (!isAsked && !(await maySignOut())) return;
    // Has to come before `logOut`, so that the browser does not ask about unsaved work if signing
    // out leaves the page.
    const guardUnloadAgain = pageUnsavedWork.allowClosing();
    guardAtTheEnd.current = guardUnloadAgain;
    let hasSignedOut = false;
    try {
      // If `logOut` throws, this stays false: the guard returns in `finally`, and the error still
      // goes on to the caller.
      hasSignedOut = (await logOut()) === 'signed-out';
    } finally {
      // The page stays open with its unsaved form.
      if (!hasSignedOut) guardUnloadAgain();
    }
    // Runs after a completed sign-out only, so a failed one keeps the notifications.
    if (hasSignedOut) notifications.getState().reset();
  };
}
