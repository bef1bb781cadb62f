import { firstEnabled, type OptionMove } from '@velmora/core/form/option-moves';
import { matchingOptions } from '@velmora/core/form/option-search';
import { isPickerOff, type PickerOption } from '@velmora/core/form/picker-option';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { composeRefs } from 'radix-ui/internal';
import {
  useEffect,
  useId,
  useMemo,
  useState,
  type ComponentProps,
  type KeyboardEvent,
  type Ref,
} from 'react';
import { comboboxRowId, useComboboxList, type ComboboxList } from './use-combobox-list';
import { useComboboxSearchBox, type ComboboxSearchBox } from './use-combobox-search-box';

const MOVE_OF_KEY: Readonly<Record<string, OptionMove>> = {
  ArrowDown: 'next',
  ArrowUp: 'prev',
  Home: 'first',
  End: 'last',
};

/** The props that the selects with a search for one and for several values share. */
export interface ComboboxProps extends Omit<ComponentProps<'input'>, 'value' | 'defaultValue' | 'onChange'> {
  options: readonly PickerOption[];
  /** True if the caller loads the options while the person types. The field is then enabled even without options. */
  fetchesOptions?: boolean;
  onSearch?: (text: string) => void;
  emptyText?: string;
}

export interface ComboboxFieldSettings extends Pick<
  ComboboxProps,
  'options' | 'disabled' | 'fetchesOptions' | 'onSearch'
> {
  /** The text of the closed field. */
  pickedLabel: string;
  isPicked: (option: PickerOption) => boolean;
  /** Shows all options without filtering, because the caller has already searched. */
  isSearchedOutside?: boolean;
  searchHints?: boolean;
  onPick: (option: PickerOption) => void;
  /** The caller's own ref for the text input. */
  inputRef: Ref<HTMLInputElement> | undefined;
}

export interface ComboboxField {
  /** The id of the list. */
  id: string;
  /** The outermost element, once it is mounted. */
  element: HTMLElement | null;
  setElement: (element: HTMLElement | null) => void;
  isOff: boolean;
  isPicked: (option: PickerOption) => boolean;
  onPick: (option: PickerOption) => void;
  shown: readonly PickerOption[];
  list: ComboboxList;
  box: ComboboxSearchBox;
  /** The props for the text input. They must come after the caller's own. */
  inputProps: ComponentProps<'input'>;
  open: () => void;
  focus: () => void;
  /** For the button that shows all options. */
  toggle: () => void;
}

/** The shared part of the selects with a search: one text input whose keys control a list. */
export function useComboboxField({
  options,
  disabled,
  fetchesOptions,
  pickedLabel,
  isPicked,
  isSearchedOutside = false,
  searchHints = false,
  onSearch,
  onPick,
  inputRef,
}: ComboboxFieldSettings): ComboboxField {
  const id = useId();
  const isOff = isPickerOff(disabled, options, fetchesOptions);
  const [element, setElement] = useState<HTMLElement | null>(null);
  const [input, setInput] = useState<HTMLInputElement | null>(null);
  const ref = useMemo(() => composeRefs(inputRef, setInput), [inputRef]);
  const box = useComboboxSearchBox(pickedLabel, input);
  const { search, isOpen } = box;
  const shown = useMemo(
    () => (isSearchedOutside ? options : matchingOptions(options, search, searchHints)),
    [options, search, searchHints, isSearchedOutside],
  );
  const list = useComboboxList(options, shown);

  // The options that the site finds for the typed words arrive later. Enter must then pick the first of them, unless the
  // person has moved to another one.
  const first = firstEnabled(shown);
  const [resetFor, setResetFor] = useState({ search: '', first: first?.value });
  const isAnswered = search !== '' && first?.value !== resetFor.first && !list.isHighlightedByPerson;
  if (search !== resetFor.search || isAnswered) {
    setResetFor({ search, first: first?.value });
    list.resetTo(first);
  }

  const latestOnSearch = useLatest(onSearch);
  useEffect(() => {
    latestOnSearch.read()?.(search);
  }, [search, latestOnSearch]);

  const open = () => {
    if (isOff) return;
    box.open();
    list.resetTo(options.find((option) => isPicked(option) && !option.disabled) ?? firstEnabled(options));
    input?.focus();
  };

  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    if (box.isComposing() || isImeKey(event.nativeEvent)) return;
    const move = MOVE_OF_KEY[event.key];
    if (isOpen && move) {
      event.preventDefault();
      list.move(move);
    } else if (isOpen && event.key === 'Enter') {
      event.preventDefault();
      const option = shown[list.highlightedIndex];
      if (option && !option.disabled) onPick(option);
    } else if (move === 'next' || move === 'prev') {
      event.preventDefault();
      open();
    }
  };

  return {
    id,
    element,
    setElement,
    isOff,
    isPicked,
    onPick,
    shown,
    list,
    box,
    inputProps: {
      ref,
      type: 'text',
      role: 'combobox',
      autoComplete: 'off',
      'aria-autocomplete': 'list',
      'aria-expanded': isOpen,
      'aria-controls': id,
      'aria-activedescendant':
        isOpen && list.highlightedIsDrawn ? comboboxRowId(id, list.highlightedIndex) : undefined,
      value: box.text,
      disabled: isOff,
      onClick: () => {
        if (!isOpen) open();
      },
      onKeyDown,
      ...box.inputListeners,
    },
    open,
    focus: () => input?.focus(),
    toggle: isOpen ? box.close : open,
  };
}
