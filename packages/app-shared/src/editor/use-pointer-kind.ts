import { createPointerKind, type PointerKind } from '@velmora/core/web/pointer/pointer-kind';
import { useEffect, useState, useSyncExternalStore } from 'react';

/** Returns the host's pointer kind, or one of the editor's own. */
export function usePointerKind(given: PointerKind | undefined): PointerKind {
  const [own] = useState(() =>
    given ? null : createPointerKind({ document, matchMedia: (query) => window.matchMedia(query) }),
  );
  const pointerKind = given ?? own;
  if (!pointerKind) throw new Error('The editor has no pointer kind.');

  // A pointer kind is only updated while it has a listener, and some components only read it. So there must always be
  // one.
  useEffect(() => pointerKind.onChange(() => {}), [pointerKind]);
  return pointerKind;
}

export function useIsTouch(pointerKind: PointerKind): boolean {
  return useSyncExternalStore(pointerKind.onChange, pointerKind.isTouch);
}
