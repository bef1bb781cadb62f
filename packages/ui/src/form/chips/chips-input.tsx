import { cn } from '@velmora/core/look/cn';
import { movedItems } from '@velmora/core/drag/drag-list';
import { BOX_PADDING_CLASS, BOX_TEXT_CLASS } from '@velmora/core/form/box-look';
import { chipsKeyStep } from '@velmora/core/form/chips-key-step';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import {
  useLayoutEffect,
  useRef,
  useState,
  type ComponentProps,
  type KeyboardEvent,
  type RefObject,
} from 'react';
import { useDragList } from '../../drag/use-drag-list';
import { ChipItem, ShownChip, SortedChipItem, type ChipsInputChip } from './chip-item';
import { ChipsBox } from './chips-box';
import { keepOnWheel } from '../text-box/keep-on-wheel';
import { pasteNumber } from '../text-box/paste-number';
import { useDrawnCount } from '../use-drawn-count';

const INPUT_CLASS = cn(BOX_TEXT_CLASS, BOX_PADDING_CLASS, 'w-full min-w-0 bg-transparent outline-none');

export interface ChipsInputProps extends Omit<ComponentProps<'div'>, 'children'> {
  chips: readonly ChipsInputChip[];
  /** The text in the text input. */
  value: string;
  onValueChange: (value: string) => void;
  /**
   * Called with the text as it was typed, at Enter and when the person leaves the text input. The host must trim it and
   * ignore duplicates.
   */
  onAdd?: (value: string) => void;
  onRemove: (id: ChipsInputChip['id']) => void;
  /** False for a search input, whose text is not a value. */
  addOnEnter?: boolean;
  placeholder?: string;
  inputType?: 'text' | 'number';
  /** If given, the chips can be sorted by dragging. It is called with their ids in the new order. */
  onReorder?: (ids: ChipsInputChip['id'][]) => void;
  onChipPress?: (id: ChipsInputChip['id']) => void;
  /** Shows only one line of chips while the focus is elsewhere. */
  oneLine?: boolean;
}

/** An input for several values, with their chips above the text input. */
export function ChipsInput({
  chips,
  value,
  onValueChange,
  onAdd,
  onRemove,
  addOnEnter = true,
  placeholder = '',
  inputType = 'text',
  onReorder,
  onChipPress,
  'aria-label': label,
  className,
  onClick,
  ...rest
}: ChipsInputProps) {
  const input = useRef<HTMLInputElement>(null);
  // Another person may add or remove chips before the next key.
  const [selectedId, setSelectedId] = useState<ChipsInputChip['id'] | null>(null);
  const drawn = useDrawnCount(chips.length);
  const { drawnCount } = drawn;
  const selected = chips.slice(0, drawnCount).findIndex(({ id }) => id === selectedId);
  const drag = useDragList(
    {
      axis: 'x',
      nested: true,
      onDrop: (from, to) => {
        const moved = movedItems(chips, from, to);
        if (moved) onReorder?.(moved.map((chip) => chip.id));
      },
    },
    chips.map((chip) => String(chip.id)),
  );
  const isSortable = !!onReorder && chips.length > 1;

  const { add, forget } = useWordsLeftBehind(input, addOnEnter ? onAdd : undefined);

  const press = (event: KeyboardEvent<HTMLInputElement>) => {
    const box = event.currentTarget;
    if (event.key === 'Enter') {
      event.preventDefault();
      if (!isImeKey(event.nativeEvent)) add(box.value);
    }
    if (event.nativeEvent.isComposing) return;
    // A person who holds Backspace down wants to delete the text, and not the chips before it.
    if (event.repeat && event.key === 'Backspace') return;
    const step = chipsKeyStep({
      key: event.key,
      // A number input does not report its caret, so its chips cannot be selected with the keyboard.
      caretAtStart: box.selectionStart === 0 && box.selectionEnd === 0,
      selected: selected < 0 ? null : selected,
      count: drawnCount,
    });
    if (step.preventDefault) event.preventDefault();
    if (step.remove !== null) onRemove(chips[step.remove]!.id);
    const left = step.remove === null ? chips : chips.toSpliced(step.remove, 1);
    setSelectedId(step.selected === null ? null : left[step.selected]!.id);
  };

  return (
    <ChipsBox
      {...rest}
      chips={chips}
      drawn={drawn}
      className={cn('cursor-text', className)}
      onClick={(event) => {
        onClick?.(event);
        if (!event.defaultPrevented) input.current?.focus();
      }}
      lineProps={
        isSortable
          ? {
              onDragOver: (event) => {
                if (event.target === event.currentTarget) drag.overEnd(event, drawnCount);
              },
              onDrop: drag.drop,
            }
          : undefined
      }
      renderChip={(chip, index, isHidden) => {
        const props = { chip, isPicked: index === selected, isHidden, onRemove, onPress: onChipPress };
        if (!isSortable) return <ChipItem key={chip.id} {...props} />;
        return <SortedChipItem key={chip.id} {...props} list={drag} index={index} length={drawnCount} />;
      }}
    >
      <input
        ref={input}
        type={inputType}
        value={value}
        aria-label={label}
        placeholder={placeholder}
        enterKeyHint={addOnEnter ? undefined : 'search'}
        autoComplete="off"
        autoCorrect="off"
        autoCapitalize="off"
        onChange={(event) => {
          forget();
          onValueChange(event.currentTarget.value);
        }}
        onKeyDown={press}
        onWheel={keepOnWheel}
        onPaste={pasteNumber}
        onBlur={() => setSelectedId(null)}
        className={INPUT_CLASS}
      />
    </ChipsBox>
  );
}

/** Text that was not confirmed with Enter is added when the person leaves the input, or when the input is removed. */
function useWordsLeftBehind(input: RefObject<HTMLInputElement | null>, onAdd?: (value: string) => void) {
  const added = useRef<string | null>(null);
  const latest = useLatest(onAdd);
  const [words] = useState(() => ({
    add(value: string) {
      added.current = value;
      latest.read()?.(value);
    },
    forget() {
      added.current = null;
    },
  }));

  useLayoutEffect(() => {
    const box = input.current!;
    const leave = () => {
      // Text that was just added stays in the input until the host renders again, and must not be added twice.
      if (box.value !== '' && box.value !== added.current) words.add(box.value);
    };
    const listeners = {
      // If the person changes to another window, the input keeps the focus, and its text may be incomplete.
      blur: () => document.activeElement !== box && leave(),
      // Only the event from `fireFocusedChange` counts. The browser's own one comes with a blur, which is already
      // handled, or from an arrow key in a number input, whose text is then not complete yet.
      change: (event: Event) => !event.isTrusted && leave(),
    };
    box.addEventListener('blur', listeners.blur);
    box.addEventListener('change', listeners.change);
    return () => {
      box.removeEventListener('blur', listeners.blur);
      box.removeEventListener('change', listeners.change);
      leave();
    };
  }, [input, words]);
  return words;
}

export type ShownChipsProps = Pick<ChipsInputProps, 'chips' | 'onChipPress' | 'oneLine'> &
  Omit<ComponentProps<'div'>, 'children'>;

/** The read-only version of an input with several values. */
export function ShownChips({ chips, onChipPress, 'aria-label': label, className, ...box }: ShownChipsProps) {
  return (
    <ChipsBox
      {...box}
      chips={chips}
      drawn={useDrawnCount(chips.length)}
      {...(label && { role: 'group', 'aria-label': label })}
      // Even without a text input it can be focused, because that shows all chips.
      tabIndex={box.oneLine ? -1 : undefined}
      className={cn('border-line bg-transparent outline-none', className)}
      lineProps={{ className: 'pb-1' }}
      renderChip={(chip, _, isHidden) => (
        <ShownChip key={chip.id} chip={chip} isHidden={isHidden} onPress={onChipPress} />
      )}
    />
  );
}
