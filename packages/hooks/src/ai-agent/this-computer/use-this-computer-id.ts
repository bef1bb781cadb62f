import type { ThisComputer } from '@velmora/core/platform/platform-interfaces';
import { useEffect, useState } from 'react';
import { followThisComputerId } from './this-computer-id';

/** Undefined until it has been read. Null on a client that is no Computer, and when the read failed. */
export function useThisComputerId(thisComputer: ThisComputer | null | undefined): string | null | undefined {
  const [id, setId] = useState<string | null>();
  useEffect(() => {
    if (!thisComputer) return undefined;
    return followThisComputerId(thisComputer, { onId: setId, onFailed: () => setId(null) });
  }, [thisComputer]);
  return thisComputer ? id : null;
}
