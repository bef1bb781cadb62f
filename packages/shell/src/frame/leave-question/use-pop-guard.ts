import { useCallback, useEffect } from 'react';
import { createPath, useBlocker, type BlockerFunction } from 'react-router';
import type { PopDecider } from './leave-question-pop-decider';

/**
 * Delays a Back or Forward that would lose unsaved work until the person has decided. To do that, the router moves
 * back and forth in the history, which apps that read the history would notice. So no other navigation is delayed.
 */
export function usePopGuard(decider: PopDecider): void {
  const mustBlock = useCallback<BlockerFunction>(
    ({ historyAction, nextLocation }) => historyAction === 'POP' && decider.mustAsk(createPath(nextLocation)),
    [decider],
  );
  const blocker = useBlocker(mustBlock);

  useEffect(() => {
    if (blocker.state !== 'blocked') return;
    let isCurrent = true;
    const answer = (mayDelete: boolean) => {
      if (!isCurrent) return;
      if (!mayDelete) return blocker.reset();
      try {
        blocker.proceed();
      } catch {
        // The router has already cancelled the navigation by itself.
      }
    };
    decider.decide(createPath(blocker.location)).then(answer, () => answer(false));
    return () => {
      isCurrent = false;
    };
  }, [blocker, decider]);
}
