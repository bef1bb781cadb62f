import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useMayLeave } from '@velmora/hooks/shared/use-may-leave';
import { useCallback } from 'react';
import { createPath, useLocation, useNavigate } from 'react-router';

/** Opens an address of the program. If something on the screen is unsaved, the person is asked first. */
export function useAskThenGo(): (to: string) => Promise<void> {
  const navigate = useNavigate();
  const mayLeave = useMayLeave();
  const shown = useLatest(createPath(useLocation()));

  return useCallback(
    async (to) => {
      // Opening the page that is already shown loses nothing.
      if (to === shown.read()) return;
      const answer = mayLeave(to);
      // oxlint-disable-next-line velmora/late-move -- the wait was for the person's own answer.
      if (answer === true || (await answer)) await navigate(to);
    },
    [navigate, mayLeave, shown],
  );
}
