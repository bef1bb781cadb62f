import { useLateArea } from '@velmora/shell/frame/late-part/use-late-part';
import { useEffect, useState } from 'react';
import type { FieldBoxProps } from './field-box-props';
import { PlainBox } from './plain-box';

const loadEditor = () => import('./field-box-editor');

/**
 * The text box of a field, the same for a fixed value and an Expression. Until its editor has loaded, and as long as
 * somebody types meanwhile, a plain box stands there: a swap would take away the caret, and half a word with it.
 */
export function FieldBox(props: FieldBoxProps) {
  const late = useLateArea(loadEditor, true);
  const Editor = late && late !== 'failed' ? late.FieldBoxEditor : null;
  const [startedPlain] = useState(!Editor);
  const [isPlain, setIsPlain] = useState(startedPlain);
  const [plain, setPlain] = useState<HTMLElement | null>(null);

  useEffect(() => {
    if (!Editor || !plain) return;
    // Not the event alone: the box also loses the focus when the person goes to another window, and gets it back later.
    const swapUnlessHeld = () => {
      if (document.activeElement !== plain) setIsPlain(false);
    };
    swapUnlessHeld();
    plain.addEventListener('blur', swapUnlessHeld);
    return () => plain.removeEventListener('blur', swapUnlessHeld);
  }, [Editor, plain]);

  if (!Editor || isPlain) return <PlainBox {...props} ref={setPlain} />;
  return <Editor {...props} autofocus={props.autofocus && !startedPlain} />;
}
