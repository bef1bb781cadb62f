import type { ThisComputer } from '@velmora/core/platform/platform-interfaces';
import { useEffect, useState } from 'react';
import { followThisComputerId } from './this-computer-id';

/** Undefined until the id was read. Null if this client is not a Computer, or if the read failed. */
export function useThisComputerId(thisComputer: ThisComputer | null | undefined): string | null | undefined {
  const [id, setId] = useState<string | null>();
  useEffect(() => {
    if (!thisComputer) return undefined;
    return followThisComputerId(thisComputer, { onId: setId, onFailed: () => setId(null) });
  }, [thisComputer]);
  return thisComputer ? id : null;
}
