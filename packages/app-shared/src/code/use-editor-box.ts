import type { Extension } from '@codemirror/state';
import { type EditorBox, mountEditorBox } from '@velmora/core/web/code/mount-editor-box';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useLayoutEffect, useRef } from 'react';

export interface UseEditorBoxOptions {
  value: string;
  onChange: (text: string) => void;
  extensions?: readonly Extension[];
  disabled?: boolean;
  placeholder?: string;
  /** The box that stands in this one's place after a swap, under the same name, goes on with its undo history. */
  carryHistoryAs?: string;
  autofocus?: boolean;
}

/**
 * Builds an editor in `host` for as long as that element is there. It follows `value` and `disabled`; all else is
 * read once, as it is built.
 */
export function useEditorBox(host: HTMLElement | null, options: UseEditorBoxOptions): void {
  const { value, disabled = false } = options;
  const latest = useLatest(options);
  const box = useRef<EditorBox | null>(null);

  // Layout effects, since they run within the draw: between a draw and a later effect one more letter can be
  // typed, and the older value would be written over it.
  useLayoutEffect(() => {
    if (!host) return;
    const { carryHistoryAs, disabled: isDisabled, ...rest } = latest.read();
    const built = mountEditorBox(host, {
      ...rest,
      onChange: (text) => latest.read().onChange(text),
      editable: !isDisabled,
      historyName: carryHistoryAs,
    });
    box.current = built;
    return () => {
      box.current = null;
      built.destroy();
    };
  }, [host, latest]);

  useLayoutEffect(() => box.current?.setValue(value), [value]);
  useLayoutEffect(() => box.current?.setEditable(!disabled), [disabled]);
}
