import { preloadPart, useLateArea } from '@velmora/shell/frame/late-part/use-late-part';
import { useEffect, useState } from 'react';
import type { FieldBoxProps } from './field-box-props';
import { PlainBox } from './plain-box';

const loadEditor = () => import('./field-box-editor');

export const preloadFieldBox = () => preloadPart(loadEditor);

/**
 * The text input of a field, for fixed values and Expressions. A plain input is shown until its editor has loaded, and
 * then for as long as the person is in it, because replacing it would lose the caret and a running composition.
 */
export function FieldBox(props: FieldBoxProps) {
  const late = useLateArea(loadEditor, true);
  const Editor = late && late !== 'failed' ? late.FieldBoxEditor : null;
  const [startedPlain] = useState(!Editor);
  const [isPlain, setIsPlain] = useState(startedPlain);
  const [plain, setPlain] = useState<HTMLElement | null>(null);

  useEffect(() => {
    if (!Editor || !plain) return;
    // The event alone is not enough, because the input also loses the focus when the person changes to another window,
    // and gets it back later.
    const swapUnlessFocused = () => {
      if (document.activeElement !== plain) setIsPlain(false);
    };
    swapUnlessFocused();
    plain.addEventListener('blur', swapUnlessFocused);
    return () => plain.removeEventListener('blur', swapUnlessFocused);
  }, [Editor, plain]);

  if (!Editor || isPlain) return <PlainBox {...props} ref={setPlain} />;
  return <Editor {...props} autofocus={props.autofocus && !startedPlain} />;
}
