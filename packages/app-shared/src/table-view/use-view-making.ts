import { createViewMaking, type ViewMaking } from '@velmora/hooks/table-view/making/view-making';
import type { ViewMakeFlow } from '@velmora/hooks/table-view/making/view-make-flow';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useAddressMoves } from '../address/use-address-writer';

/** Which box of making a view is open. None of them has an address, so a move of the address closes it. */
export function useViewMaking(flow: Pick<ViewMakeFlow, 'tablesReady'>): ViewMaking {
  const [making] = useState(() => createViewMaking(flow));
  useAddressMoves(making.getState().close);
  return useStore(making);
}
