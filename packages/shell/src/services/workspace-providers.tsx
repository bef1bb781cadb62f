/*
 * Wraps its children in the HTTP client, connectivity and platform contexts. The client and the
 * platform come in as props, but connectivity is taken from the shell's services, so that provider
 * has to be above this component.
 */
import type { HttpClient } from '@velmora/core/http/http-client';
import { ALWAYS_ONLINE } from '@velmora/core/platform/always-online';
import type { PlatformInterfaces } from '@velmora/core/platform/platform-interfaces';
import { HttpClientContext } from '@velmora/hooks/http/http-client-context';
import { ConnectivityContext } from '@velmora/hooks/platform/connectivity-context';
import { PlatformContext } from '@velmora/hooks/platform/platform-context';
import { useContext, type ReactNode } from 'react';
import { ShellServicesContext } from './shell-services-context';

export interface WorkspaceProvidersProps {
  http: HttpClient;
  platform: PlatformInterfaces;
  children: ReactNode;
}

/** Provides the contexts that all screens below the shell's router use. */
export function WorkspaceProviders({ http, platform, children }: WorkspaceProvidersProps) {
  // Reads the context directly because `useShellServices` throws without a provider. Here, a
  // missing provider or a client without `connectivity` falls back to `ALWAYS_ONLINE`.
  const connectivity = useContext(ShellServicesContext)?.connectivity ?? ALWAYS_ONLINE;
  return (
    <HttpClientContext value={http}>
      <ConnectivityContext value={connectivity}>
        <PlatformContext value={platform}>{children}</PlatformContext>
      </ConnectivityContext>
    </HttpClientContext>
  );
}
