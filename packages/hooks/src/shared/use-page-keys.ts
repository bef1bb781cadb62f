import { hearPageKeys, type Place } from '@velmora/core/web/keyboard/page-keys';
import { useEffect } from 'react';
import { useLatest } from './use-latest';

interface PageKeysOptions {
  /** For a component that may lie in a dialog: a part of it. */
  within?: Place;
  capture?: boolean;
  isOn?: boolean;
}

/** Hears the keys of the whole page while its component is drawn and nothing lies over it. */
export function usePageKeys(
  hear: (event: KeyboardEvent) => void,
  { within, capture, isOn = true }: PageKeysOptions = {},
): void {
  const latest = useLatest({ hear, within });
  useEffect(() => {
    if (!isOn) return;
    return hearPageKeys('keydown', (event) => latest.read().hear(event), {
      within: () => latest.read().within?.() ?? null,
      capture,
    });
  }, [latest, capture, isOn]);
}
