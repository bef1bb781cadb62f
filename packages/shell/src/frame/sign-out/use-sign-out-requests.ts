import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect } from 'react';
import type { ShellOptions } from '../shell-options';

/** Signs the person out when they ask for it outside the page, for example with 登出 in the program's menu bar. */
export function useSignOutRequests(requests: ShellOptions['signOutRequests'], signOut: () => void): void {
  const latestSignOut = useLatest(signOut);
  useEffect(() => requests?.(() => latestSignOut.read()()), [requests, latestSignOut]);
}
