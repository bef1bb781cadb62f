/*
 * Listens for presses on the root of a body and offers each pressed link to the caller's `take`.
 */
import type { Editor } from '@tiptap/core';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { type RefObject, useEffect } from 'react';

export type RootRef = RefObject<HTMLElement | null>;

/** Handles presses on a body's links before the editor does. If `take` returns true, the editor does not get them. */
export function useCapturedPresses(
  editor: Editor | null,
  rootRef: RootRef,
  take: (anchor: HTMLAnchorElement, event: MouseEvent) => boolean,
): void {
  // `take` may be a new function on each render, so it is read at press time and the listeners
  // stay attached.
  const latestTake = useLatest(take);
  useEffect(() => {
    const root = rootRef.current;
    if (!editor || !root) return;
    function onPress(event: MouseEvent): void {
      const anchor = event.target instanceof Element ? event.target.closest('a') : null;
      if (!anchor || !latestTake.read()(anchor, event)) return;
      event.preventDefault();
      event.stopPropagation();
    }
    // `click` reports only the main button, and the middle one arrives as `auxclick`, so both are
    // needed.
    root.addEventListener('click', onPress, true);
    root.addEventListener('auxclick', onPress, true);
    return () => {
      root.removeEventListener('click', onPress, true);
      root.removeEventListener('auxclick', onPress, true);
    };
  }, [editor, rootRef, latestTake]);
}
