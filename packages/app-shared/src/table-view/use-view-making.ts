import { createViewMaking, type ViewMaking } from '@velmora/hooks/table-view/making/view-making';
import type { ViewMakeFlow } from '@velmora/hooks/table-view/making/view-make-flow';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useAddressMoves } from '../address/use-address-writer';

/** The open dialog for creating a view. These dialogs have no address, so any change of the address closes them. */
export function useViewMaking(flow: Pick<ViewMakeFlow, 'tablesReady'>): ViewMaking {
  const [making] = useState(() => createViewMaking(flow));
  useAddressMoves(making.getState().close);
  return useStore(making);
}
