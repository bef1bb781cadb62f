import { useCallback, useEffect } from 'react';
import { createPath, useBlocker, type BlockerFunction } from 'react-router';
import type { PopDecider } from './leave-question-pop-decider';

/**
 * Delays a Back or Forward that would lose unsaved work until the person has decided. To do that, the router moves
 * back and forth in the history, which apps that read the history would notice. So no other navigation is delayed.
 */
export function usePopGuard(decider: PopDecider): void {
  const holds = useCallback<BlockerFunction>(
    ({ historyAction, nextLocation }) => historyAction === 'POP' && decider.mustAsk(createPath(nextLocation)),
    [decider],
  );
  const held = useBlocker(holds);

  useEffect(() => {
    if (held.state !== 'blocked') return;
    let isStillHeld = true;
    const answer = (mayDelete: boolean) => {
      if (!isStillHeld) return;
      if (!mayDelete) return held.reset();
      try {
        held.proceed();
      } catch {
        // The router has already cancelled the navigation by itself.
      }
    };
    decider.decide(createPath(held.location)).then(answer, () => answer(false));
    return () => {
      isStillHeld = false;
    };
  }, [held, decider]);
}
