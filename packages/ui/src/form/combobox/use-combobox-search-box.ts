import {
  useLayoutEffect,
  useRef,
  useState,
  type ChangeEvent,
  type CompositionEvent,
  type MouseEvent,
} from 'react';

interface Words {
  isOpen: boolean;
  isOpenedByTyping: boolean;
  /** What the box holds of its own; null while it shows the picked label. */
  typed: string | null;
  search: string;
}

const CLOSED: Words = { isOpen: false, isOpenedByTyping: false, typed: null, search: '' };

export interface ComboboxSearchBox {
  isOpen: boolean;
  /** The words that the box shows. */
  text: string;
  /** The words that narrow the list; an input method's arrive here whole, once it is done. */
  search: string;
  isComposing: () => boolean;
  open: () => void;
  close: () => void;
  onCleared: () => void;
  inputListeners: {
    onChange: (event: ChangeEvent<HTMLInputElement>) => void;
    onCompositionStart: () => void;
    onCompositionEnd: (event: CompositionEvent<HTMLInputElement>) => void;
    onMouseDown: (event: MouseEvent<HTMLInputElement>) => void;
  };
  onListPress: (event: MouseEvent) => void;
  onListFocus: () => void;
}

/** The habits of a text box that searches the list under it, apart from what a pick means. */
export function useComboboxSearchBox(
  pickedLabel: string,
  /** The text box, once it is drawn. */
  input: HTMLInputElement | null,
): ComboboxSearchBox {
  const [words, setWords] = useState(CLOSED);
  const composing = useRef(false);
  const isRowPressed = useRef(false);
  const { isOpen, isOpenedByTyping, typed, search } = words;

  // So that the first key after a pick or an opening starts a new search.
  useLayoutEffect(() => {
    if (!input || (isOpen && isOpenedByTyping) || document.activeElement !== input) return;
    if (input.value !== '' && input.value === pickedLabel) input.select();
  }, [isOpen, isOpenedByTyping, pickedLabel, input]);

  const searchFor = (text: string) =>
    setWords((old) => ({
      isOpen: true,
      isOpenedByTyping: old.isOpen ? old.isOpenedByTyping : true,
      typed: text,
      search: text,
    }));

  // A press on a row ends the composition of a word. The search for that word waits for the click, or the rows would
  // move under the pointer.
  const holdSearchUntilClick = () => {
    isRowPressed.current = true;
    const release = () => {
      isRowPressed.current = false;
      setWords((old) => (old.isOpen ? { ...old, search: old.typed ?? '' } : old));
    };
    window.addEventListener('click', release, { once: true });
  };

  return {
    isOpen,
    text: typed ?? pickedLabel,
    search,
    isComposing: () => composing.current,
    open: () => setWords({ isOpen: true, isOpenedByTyping: false, typed: pickedLabel, search: '' }),
    close: () => setWords(CLOSED),
    onCleared: () => setWords((old) => ({ ...old, typed: null, search: '' })),
    inputListeners: {
      onChange: (event) => {
        const text = event.currentTarget.value;
        if (composing.current) setWords((old) => ({ ...old, typed: text }));
        else searchFor(text);
      },
      onCompositionStart: () => {
        composing.current = true;
        isRowPressed.current = false;
      },
      onCompositionEnd: (event) => {
        composing.current = false;
        if (!isRowPressed.current) searchFor(event.currentTarget.value);
      },
      // The browser would take the selection away after the click, when the list is open already. So the words are
      // selected here.
      onMouseDown: (event) => {
        const box = event.currentTarget;
        if (event.button !== 0 || box !== document.activeElement) return;
        if (box.value === '' || box.value !== pickedLabel) return;
        event.preventDefault();
        box.select();
      },
    },
    // A press on the list leaves the focus in the box. Only while a word is composed may it take the focus, which ends
    // the composition.
    onListPress: (event) => {
      if (!composing.current) event.preventDefault();
      else if (event.button === 0 && (event.target as Element).closest('[role=option]'))
        holdSearchUntilClick();
    },
    onListFocus: () => input?.focus(),
  };
}
