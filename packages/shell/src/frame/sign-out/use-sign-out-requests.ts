import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect } from 'react';
import type { ShellOptions } from '../shell-options';

/** When the client asks to sign out, does the same as the shell's own sign-out. */
export function useSignOutRequests(requests: ShellOptions['signOutRequests'], signOut: () => void): void {
  const latestSignOut = useLatest(signOut);
  useEffect(() => requests?.(() => latestSignOut.read()()), [requests, latestSignOut]);
}
