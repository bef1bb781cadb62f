import { useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useIsMounted } from '../shared/use-is-mounted';
import {
  createPublicBoxStore,
  type PublicBox,
  type PublicBoxState,
  type SavePublic,
} from './public-box-store';

/**
 * The state of one mounted 公開分享 switch. Later changes of `save` are ignored. When `start` changes, the switch gets that
 * value, so a saved value is shown until the item is read with another one.
 */
export function usePublicBox(start: boolean, save: SavePublic): PublicBoxState & Pick<PublicBox, 'toggle'> {
  const isMounted = useIsMounted();
  const [box] = useState(() => createPublicBoxStore(start, save, isMounted));
  useLayoutEffect(() => box.follow(start), [box, start]);
  return { ...useStore(box.store), toggle: box.toggle };
}
