import type {
  FormatBarHost,
  FormatBarMode,
  FormatBarPress,
  FormatBarState,
} from '@velmora/editor/content-editor/format-bar/format-bar-state';
import { createStore } from 'zustand/vanilla';

/** A format bar outside the editor. It records every state that it receives, and the test presses its buttons. */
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
