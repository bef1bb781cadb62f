/*
 * Turns the callbacks that follow this Computer's id into React state, and defines the context
 * through which components read it. The state starts at 'reading' and the callbacks move it to
 * 'read' or 'failed'; `retry` goes back to 'reading' and follows again. Without a Computer, and
 * outside of a provider, the result is the same constant with the state 'none'.
 */
import { followThisComputerId } from '@velmora/hooks/ai-agent/this-computer/this-computer-id';
import { useOptionalThisComputer } from '@velmora/hooks/platform/platform-context';
import { createContext, useContext, useEffect, useMemo, useState } from 'react';

/** "none" means that the client is not a Computer. */
type ComputerRead = { state: 'none' | 'reading' | 'failed'; id?: undefined } | { state: 'read'; id: string };

export interface ThisComputerId {
  computer: ComputerRead;
  retry(): void;
}

const NO_COMPUTER: ThisComputerId = { computer: { state: 'none' }, retry() {} };

export const ThisComputerIdContext = createContext(NO_COMPUTER);

export const useThisComputer = () => useContext(ThisComputerIdContext);

/** Follows the id that the site gave this Computer. Call it once for each visit, in the frame. */
export function useThisComputerId(): ThisComputerId {
  const thisComputer = useOptionalThisComputer();
  const [computer, setComputer] = useState<ComputerRead>({ state: 'reading' });
  // The number itself is not shown anywhere. Raising it changes a dependency, which makes the
  // effect run again.
  const [retries, setRetries] = useState(0);

  useEffect(() => {
    if (!thisComputer) return undefined;
    return followThisComputerId(thisComputer, {
      onId: (id) => setComputer({ state: 'read', id }),
      onFailed: () => setComputer({ state: 'failed' }),
    });
  }, [thisComputer, retries]);

  // Keeps the same object until the state or the Computer changes, because a new one in each
  // render would make readers of the context render again.
  return useMemo(() => {
    function retry(): void {
      setComputer({ state: 'reading' });
      setRetries((count) => count + 1);
    }
    return thisComputer ? { computer, retry } : NO_COMPUTER;
  }, [thisComputer, computer]);
}
