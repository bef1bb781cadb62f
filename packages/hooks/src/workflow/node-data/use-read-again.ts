import { useQueryClient } from '@tanstack/react-query';
import { useCallback } from 'react';

/** Returns a function that repeats the reads of workflow data that have failed. */
export function useReadAgain(): () => void {
  const queryClient = useQueryClient();
  return useCallback(() => {
    void queryClient.refetchQueries({
      queryKey: ['workflow'],
      type: 'active',
      predicate: ({ state }) => state.status === 'error',
    });
  }, [queryClient]);
}
