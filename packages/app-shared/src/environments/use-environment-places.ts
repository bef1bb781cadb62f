import { skipToken, useQuery } from '@tanstack/react-query';
import {
  type EnvironmentPlace,
  environmentPlacesFor,
} from '@velmora/core/ai-agent/environments/create/environment-places';
import { useOptionalFolderPicking } from '@velmora/hooks/platform/platform-context';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';

/** The places where this client can create an Environment. If there is none, 建立環境 is not offered. */
export function useEnvironmentPlaces(): EnvironmentPlace[] {
  const folderPicking = useOptionalFolderPicking();
  const { cloudEnvironments } = useWorkspacePage().pageData;
  // Listing the distributions starts a program, so the dialog uses the same cached list as the screen that opened it.
  const { data: distributions } = useQuery({
    queryKey: ['ai-agent', 'wsl-distributions'],
    queryFn: folderPicking ? () => folderPicking.distributions() : skipToken,
    staleTime: Infinity,
  });
  return environmentPlacesFor(folderPicking, cloudEnvironments, distributions);
}
