import { createViewMaking, type ViewMaking } from '@velmora/hooks/table-view/making/view-making';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useAddressMoves } from '../address/use-address-writer';

/** The open dialog for creating a view. These dialogs have no address, so any change of the address closes them. */
export function useViewMaking(): ViewMaking {
  const [making] = useState(createViewMaking);
  useAddressMoves(making.getState().close);
  return useStore(making);
}
