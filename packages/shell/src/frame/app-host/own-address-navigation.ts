import type { WorkspaceAppName } from '@velmora/core/workspace/workspace-apps';
import type { ContextType } from 'react';
import { matchPath, type UNSAFE_DataRouterContext, type UNSAFE_NavigationContext } from 'react-router';

type Navigation = ContextType<typeof UNSAFE_NavigationContext>;
type Router = NonNullable<ContextType<typeof UNSAFE_DataRouterContext>>['router'];

/**
 * Returns the navigation for an app. It does nothing once the app is closing, or while the address belongs to another
 * app. The router changes the address at once, but the screens are drawn later. A redirect of the old app in between
 * would overwrite the address of the new one.
 */
export function ownAddressNavigation(
  outer: Navigation,
  router: Router | null,
  app: WorkspaceAppName,
  isClosing: () => boolean,
): Navigation {
  if (!router) return outer;
  const { navigator } = outer;

  const mayWrite = () => {
    const { location, navigation } = router.state;
    return !isClosing() && isAddressOf(app, (navigation.location ?? location).pathname);
  };
  return {
    ...outer,
    navigator: {
      ...navigator,
      go(delta) {
        if (mayWrite()) navigator.go(delta);
      },
      push(...move) {
        if (mayWrite()) navigator.push(...move);
      },
      replace(...move) {
        if (mayWrite()) navigator.replace(...move);
      },
    },
  };
}

export const isAddressOf = (app: WorkspaceAppName, path: string): boolean =>
  matchPath(`/${app}/*`, path) !== null;
