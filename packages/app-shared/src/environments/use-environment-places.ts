import { skipToken, useQuery } from '@tanstack/react-query';
import {
  type EnvironmentPlace,
  environmentPlacesFor,
} from '@velmora/core/ai-agent/environments/create/environment-places';
import { useOptionalFolderPicking } from '@velmora/hooks/platform/platform-context';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';

/** Where this client may create an Environment. 建立環境 is offered only while there is a place. */
export function useEnvironmentPlaces(): EnvironmentPlace[] {
  const folderPicking = useOptionalFolderPicking();
  const { cloudEnvironments } = useWorkspacePage().pageData;
  // Listing the distributions starts a program, so the dialog shares the list of the screen that opened it.
  const { data: distributions } = useQuery({
    queryKey: ['ai-agent', 'wsl-distributions'],
    queryFn: folderPicking ? () => folderPicking.distributions() : skipToken,
    staleTime: Infinity,
  });
  return environmentPlacesFor(folderPicking, cloudEnvironments, distributions);
}
