import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useCallback } from 'react';

/** Shows a refusal that has no place on the screen. Null shows nothing, so an outcome can be handed on as it is. */
export function useRefusalToast(): (words: string | null) => void {
  const toast = useWorkspaceServices()?.toast;
  return useCallback(
    (words) => {
      if (words) toast?.show({ title: words, tone: 'warning' });
    },
    [toast],
  );
}
