import { createPointerKind, type PointerKind } from '@velmora/core/web/pointer/pointer-kind';
import { useEffect, useState, useSyncExternalStore } from 'react';

/** The host's pointer kind, or else one of the editor's own. */
export function usePointerKind(given: PointerKind | undefined): PointerKind {
  const [own] = useState(() =>
    given ? null : createPointerKind({ document, matchMedia: (query) => window.matchMedia(query) }),
  );
  const pointerKind = given ?? own;
  if (!pointerKind) throw new Error('The editor has no pointer kind.');

  // A pointer kind follows presses only while it has a listener, and some of its readers only ever ask it.
  useEffect(() => pointerKind.onChange(() => {}), [pointerKind]);
  return pointerKind;
}

export function useIsTouch(pointerKind: PointerKind): boolean {
  return useSyncExternalStore(pointerKind.onChange, pointerKind.isTouch);
}
