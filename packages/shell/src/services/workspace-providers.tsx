import type { HttpClient } from '@velmora/core/http/http-client';
import type { PlatformInterfaces } from '@velmora/core/platform/platform-interfaces';
import { HttpClientContext } from '@velmora/hooks/http/http-client-context';
import { PlatformContext } from '@velmora/hooks/platform/platform-context';
import type { ReactNode } from 'react';

export interface WorkspaceProvidersProps {
  http: HttpClient;
  platform: PlatformInterfaces;
  children: ReactNode;
}

/** What every screen below the shell's router reaches. */
export function WorkspaceProviders({ http, platform, children }: WorkspaceProvidersProps) {
  return (
    <HttpClientContext value={http}>
      <PlatformContext value={platform}>{children}</PlatformContext>
    </HttpClientContext>
  );
}
