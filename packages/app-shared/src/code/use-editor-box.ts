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
  /** If another editor with the same name replaces this one, it takes over the undo history. */
  carryHistoryAs?: string;
  autofocus?: boolean;
}

/**
 * Creates an editor in `host` for as long as that element exists. It follows `value`, `disabled` and `onChange`; all
 * other options are read only once.
 */
export function useEditorBox(host: HTMLElement | null, options: UseEditorBoxOptions): void {
  const { value, disabled = false } = options;
  const latest = useLatest(options);
  const box = useRef<EditorBox | null>(null);

  // These are layout effects, because a letter could be typed between a render and a later effect, which would then
  // overwrite it with the older value.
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
