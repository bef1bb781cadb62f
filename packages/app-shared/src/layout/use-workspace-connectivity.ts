import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { useOnline } from '@velmora/shell/frame/offline/use-online';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';

/**
 * Whether the site can be reached. A short gap does not count while the person works in rows. Outside a shell this is
 * not known, and counts as online.
 */
export function useWorkspaceConnectivity(): { connectivity: Connectivity | null; online: boolean } {
  const connectivity = useWorkspaceServices()?.connectivity;
  return { connectivity: connectivity ?? null, online: useOnline(connectivity?.forRows ?? connectivity) };
}
