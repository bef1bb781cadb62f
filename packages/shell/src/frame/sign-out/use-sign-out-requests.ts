import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect } from 'react';
import type { ShellOptions } from '../shell-options';

/** A sign-out that the client asks for runs as the shell's own. */
export function useSignOutRequests(requests: ShellOptions['signOutRequests'], signOut: () => void): void {
  const latestSignOut = useLatest(signOut);
  useEffect(() => requests?.(() => latestSignOut.read()()), [requests, latestSignOut]);
}
