import type {
  FormatBarHost,
  FormatBarMode,
  FormatBarPress,
  FormatBarState,
} from '@velmora/editor/content-editor/format-bar/format-bar-state';
import { createStore } from 'zustand/vanilla';

/** A host's tool bar that records every state it is told, and is pressed by hand. */
export function createHandFormatBar() {
  const shown = createStore<(FormatBarState | null)[]>(() => []);
  let listener: ((press: FormatBarPress) => void) | null = null;
  const host: FormatBarHost = {
    show: (state) => shown.setState((states) => [...states, state], true),
    onPress(next) {
      listener = next;
      return () => void (listener = null);
    },
  };
  return { host, shown, press: (mode: FormatBarMode, key: string) => listener?.({ mode, key }) };
}
