import { useQuery } from '@tanstack/react-query';
import { readRunFilePreview } from '@velmora/core/workflow/run/run-file-requests';
import { useHttpClient } from '../../http/http-client-context';

/** The address of a picture that belongs to a run. Undefined until it is known. */
export function useRunFilePreview(fileId: string): string | undefined {
  const http = useHttpClient();
  return useQuery({
    queryKey: ['workflow', 'run-file-preview', fileId],
    queryFn: () => readRunFilePreview(http, fileId),
    enabled: fileId !== '',
  }).data;
}
