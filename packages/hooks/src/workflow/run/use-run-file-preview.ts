import { useQuery } from '@tanstack/react-query';
import { readRunFilePreview } from '@velmora/core/workflow/run/run-file-requests';
import { useHttpClient } from '../../http/http-client-context';

/** The address at which a picture of a run is drawn. Undefined while there is none. */
export function useRunFilePreview(fileId: string): string | undefined {
  const http = useHttpClient();
  return useQuery({
    queryKey: ['workflow', 'run-file-preview', fileId],
    queryFn: () => readRunFilePreview(http, fileId),
    enabled: fileId !== '',
  }).data;
}
