/*
 * Draws one row of the list of choices: a drag grip, the colour, the name and a remove button. The
 * row does not change the choice itself. It sends a function through `onEdit`, which is given the
 * option list and returns the edit, and the result comes back as new props. A typed name stays
 * inside `OptionNameInput` until it is committed. The drag state is shared through `drag`, and
 * `index` tells it which row an event belongs to.
 */
import { memo, useState } from 'react';
import {
  removeOptionLabel,
  optionNameLabel,
} from '@velmora/core/custom-table/field-editor/field-settings-words';
import {
  withOptionColor,
  withOptionRenamed,
  withoutOption,
  type OptionList,
  type OptionListEdit,
} from '@velmora/core/custom-table/field-editor/option-list';
import type { FieldOption } from '@velmora/core/custom-table/field/custom-table-field';
import type { OptionColor } from '@velmora/core/custom-table/option-colors/option-colors';
import { BOX_CLASS } from '@velmora/core/form/box-look';
import { cn } from '@velmora/core/look/cn';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { DragGrip } from '@velmora/ui/drag/drag-grip';
import { DropMarker } from '@velmora/ui/drag/drop-marker';
import type { DragList } from '@velmora/ui/drag/use-drag-list';
import { useDragRow } from '@velmora/ui/drag/use-drag-row';
import { OptionColorMenu } from './option-color-menu';

/** Returns false if the edit was refused. */
export type EditOptions = (edit: (list: OptionList) => OptionListEdit) => boolean;

/**
 * `OptionRow` is memoised with a shallow comparison, so a row skips a render of its parent only if
 * each of these props keeps its identity. A callback or `drag` object created anew on each render
 * would make every row render again.
 */
interface OptionRowProps {
  option: FieldOption;
  index: number;
  count: number;
  color: OptionColor | null;
  readonly: boolean;
  drag: DragList;
  onEdit: EditOptions;
  onRemoved: () => void;
}

/** One choice of a 選項 field. */
export const OptionRow = memo(function OptionRow(props: OptionRowProps) {
  const { option, index, count, color, readonly, drag, onEdit, onRemoved } = props;
  const { dragging, dropTarget, dropLast } = useDragRow(drag, index, count);
  const removeLabel = removeOptionLabel(option.name);
  return (
    <li
      data-test="field-option"
      onDragOver={(event) => drag.over(event, index)}
      onDrop={drag.drop}
      className={cn('relative flex items-center gap-2', dragging && 'opacity-40')}
    >
      {dropTarget && <DropMarker axis="y" side="before" tight />}
      <DragGrip disabled={readonly} onDragStart={(event) => drag.start(event, index)} />
      <OptionColorMenu
        name={option.name}
        color={color}
        readonly={readonly}
        onPick={(picked) => onEdit((list) => withOptionColor(list, option, picked))}
      />
      <OptionNameInput
        name={option.name}
        onRename={(name) => onEdit((list) => withOptionRenamed(list, option, name))}
      />
      <IconButton
        label={removeLabel}
        data-tip={removeLabel}
        disabled={readonly}
        onClick={() => {
          // The edit removes the choice from the list it is given, not from the one last rendered.
          // `onRemoved` is called after that edit has returned.
          onEdit((list) => withoutOption(list, option));
          onRemoved();
        }}
      >
        <Icon name="x" />
      </IconButton>
      {dropLast && <DropMarker axis="y" side="after" tight />}
    </li>
  );
});

/**
 * The name is reported only when the person presses Enter or leaves the input, because an incomplete name could equal
 * that of another choice.
 */
export function OptionNameInput({ name, onRename }: { name: string; onRename: (name: string) => boolean }) {
  const [typed, setTyped] = useState<string | null>(null);
  // With the name 'Red', typing 'Blue' and pressing Enter calls `onRename('Blue')` once. The input
  // then shows the prop again, 'Blue' if accepted and 'Red' if refused, so the later blur finds
  // text equal to `name` and reports nothing.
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
        // Enter also confirms a word in an input method, for example for Chinese, and that key
        // press must not commit a half-typed name.
        if (event.key !== 'Enter' || isImeKey(event.nativeEvent)) return;
        event.preventDefault();
        commit(event.currentTarget.value);
      }}
      className={cn(BOX_CLASS, 'field-sizing-content w-auto max-w-full min-w-24')}
    />
  );
}
