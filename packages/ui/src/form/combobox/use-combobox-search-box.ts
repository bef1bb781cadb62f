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
  /** The typed text. Null while the picked label is shown. */
  typed: string | null;
  search: string;
}

const CLOSED: Words = { isOpen: false, isOpenedByTyping: false, typed: null, search: '' };

export interface ComboboxSearchBox {
  isOpen: boolean;
  /** The visible text of the input. */
  text: string;
  /** The text that filters the list. Composed text is added when the composition has ended. */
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

/** The behaviour of a text input that searches a list, independent of what a pick does. */
export function useComboboxSearchBox(
  pickedLabel: string,
  /** The text input, once it is mounted. */
  input: HTMLInputElement | null,
): ComboboxSearchBox {
  const [words, setWords] = useState(CLOSED);
  const composing = useRef(false);
  const isRowPressed = useRef(false);
  const { isOpen, isOpenedByTyping, typed, search } = words;

  // The text is selected, so that the first keystroke after a pick or after opening starts a new search.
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

  // A press on a row ends a composition. The search for the composed text waits for the click, because the rows would
  // otherwise move under the pointer.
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
      // The browser would clear the selection after the click, when the list is already open, or when the text was still
      // selected from the last time. So the text is selected here.
      onMouseDown: (event) => {
        const box = event.currentTarget;
        if (event.button !== 0 || box.value === '' || box.value !== pickedLabel) return;
        event.preventDefault();
        box.focus({ preventScroll: true });
        box.select();
      },
    },
    // A press on the list keeps the focus in the input. During a composition it must take the focus, because that ends
    // the composition.
    onListPress: (event) => {
      if (!composing.current) event.preventDefault();
      else if (event.button === 0 && (event.target as Element).closest('[role=option]'))
        holdSearchUntilClick();
    },
    onListFocus: () => input?.focus(),
  };
}
