import { useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import {
  createPublicBoxStore,
  type PublicBox,
  type PublicBoxState,
  type SavePublic,
} from './public-box-store';

/**
 * One 公開分享 switch for a screen's life, with the `save` of the first draw. It follows `start` when that changes,
 * so a save's response stays on screen until the thing itself is read with another value.
 */
export function usePublicBox(
  start: boolean,
  save: SavePublic,
  refusalWords?: (failure: unknown) => string,
): PublicBoxState & Pick<PublicBox, 'toggle'> {
  const [box] = useState(() => createPublicBoxStore(start, save, refusalWords));
  useLayoutEffect(() => box.follow(start), [box, start]);
  return { ...useStore(box.store), toggle: box.toggle };
}
