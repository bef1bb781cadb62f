/*
 * Keeps the typed name of a choice as local text and hands it to `onRename` on Enter or on blur.
 * Whatever the answer is, the input then shows the `name` prop again, so a refused name
 * disappears.
 */
import { cn } from '@velmora/core/look/cn';
import { optionNameLabel } from '@velmora/core/custom-table/field-editor/field-settings-words';
import { BOX_CLASS } from '@velmora/core/form/box-look';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { useState } from 'react';

/** The name is reported when the input is left, because an incomplete one could equal that of another choice. */
export function OptionNameInput({ name, onRename }: { name: string; onRename: (name: string) => boolean }) {
  // Null means that nothing is being typed. An emptied input holds '', which `??` keeps, so the
  // old name does not jump back.
  const [typed, setTyped] = useState<string | null>(null);
  const commit = (text: string) => {
    if (text !== name) onRename(text);
    setTyped(null);
  };
  return (
    <input
      aria-label={optionNameLabel(name)}
      value={typed ?? name}
      onChange={(event) => setTyped(event.target.value)}
      onBlur={(event) => commit(event.target.value)}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' || isImeKey(event.nativeEvent)) return;
        event.preventDefault();
        commit(event.currentTarget.value);
      }}
      className={cn(BOX_CLASS, 'field-sizing-content w-auto max-w-full min-w-24')}
    />
  );
}
