import { listenToPageKeys, type ElementGetter } from '@velmora/core/web/keyboard/page-keys';
import { useEffect } from 'react';
import { useLatest } from './use-latest';

interface PageKeysOptions {
  /** An element of the component. Needed if it may be in a dialog. */
  within?: ElementGetter;
  capture?: boolean;
  isOn?: boolean;
}

/** Listens to the key presses on the whole page, while the component is mounted and no dialog is above it. */
export function usePageKeys(
  listener: (event: KeyboardEvent) => void,
  { within, capture, isOn = true }: PageKeysOptions = {},
): void {
  const latest = useLatest({ listener, within });
  useEffect(() => {
    if (!isOn) return;
    return listenToPageKeys('keydown', (event) => latest.read().listener(event), {
      within: () => latest.read().within?.() ?? null,
      capture,
    });
  }, [latest, capture, isOn]);
}
