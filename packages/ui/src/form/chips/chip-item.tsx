import { cn } from '@velmora/core/look/cn';
import { removeChipLabel } from '@velmora/core/form/chip-words';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { useId, type ComponentProps, type ReactNode } from 'react';
import { Icon } from '../../button/icon';
import type { DragList } from '../../drag/use-drag-list';
import { useDragRow } from '../../drag/use-drag-row';
import { JdenticonAvatar } from '../../status/jdenticon-avatar';
import { Tooltip } from '../../tooltip/tooltip';
import { CHIP_CLASS, CHIP_REMOVE_CLASS } from './chip-look';

export interface ChipsInputChip {
  id: string | number;
  label: string;
  /** Shows a generated picture for this name before the text. */
  avatarName?: string;
  avatarUrl?: string;
}

/** Chips that don't fit are invisible, but stay in the layout so that their width can be measured. */
const HIDDEN_CLASS = 'invisible';

interface ShownChipProps {
  chip: ChipsInputChip;
  isHidden: boolean;
  onPress?: (id: ChipsInputChip['id']) => void;
}

/** A read-only chip. It is simple, because a grid shows thousands. */
export function ShownChip({ chip, isHidden, onPress }: ShownChipProps) {
  const hasFace = chip.avatarName !== undefined;
  return (
    <span className={cn(CHIP_CLASS, 'shrink-0 pr-2.5', hasFace && 'pl-0.5', isHidden && HIDDEN_CLASS)}>
      {hasFace && <Face name={chip.avatarName!} url={chip.avatarUrl} />}
      <Words chip={chip} onPress={onPress} />
    </span>
  );
}

interface ChipItemProps extends ShownChipProps {
  /** Whether it is selected with the keyboard. */
  isPicked: boolean;
  onRemove: (id: ChipsInputChip['id']) => void;
}

export function ChipItem({
  chip,
  isPicked,
  isHidden,
  onRemove,
  onPress,
  className,
  children,
  ...rest
}: ChipItemProps & Omit<ComponentProps<'span'>, 'id'>) {
  const wordsId = useId();
  const marks = {
    'aria-current': isPicked,
    'data-state': isPicked ? 'active' : 'inactive',
  };
  const removeWords = removeChipLabel(chip.label);
  const hasFace = chip.avatarName !== undefined;

  return (
    <span
      {...rest}
      {...marks}
      aria-labelledby={wordsId}
      className={cn(
        CHIP_CLASS,
        'relative shrink-0 cursor-default data-[state=active]:bg-primary-wash data-[state=active]:text-primary-ink',
        hasFace && 'pl-0.5',
        isHidden && HIDDEN_CLASS,
        className,
      )}
    >
      {hasFace && <Face name={chip.avatarName!} url={chip.avatarUrl} />}
      <Words id={wordsId} chip={chip} onPress={onPress} />
      <Tooltip content={removeWords}>
        <button
          {...marks}
          type="button"
          tabIndex={-1}
          aria-label={removeWords}
          onClick={() => onRemove(chip.id)}
          className={CHIP_REMOVE_CLASS}
        >
          <Icon name="x" />
        </button>
      </Tooltip>
      {children}
    </span>
  );
}

function Words({ id, chip, onPress }: Pick<ShownChipProps, 'chip' | 'onPress'> & { id?: string }) {
  if (!onPress) {
    return (
      <span id={id} className="truncate">
        {toVisibleText(chip.label)}
      </span>
    );
  }
  return (
    <button
      type="button"
      id={id}
      onClick={(event) => {
        // Otherwise the surrounding input would get the focus. A dialog that is opened here would then return the focus
        // to the input and not to the chip.
        event.preventDefault();
        onPress(chip.id);
      }}
      className="cursor-pointer truncate rounded-sm underline-offset-4 hover:underline"
    >
      {toVisibleText(chip.label)}
    </button>
  );
}

/** This covers the gaps between the chips, because a drag over a gap would otherwise count as after the last chip. */
const SORTED_CLASS =
  'cursor-grab before:absolute before:inset-y-0 before:-left-0.5 before:w-0.5 after:absolute after:inset-y-0 after:-right-0.5 after:w-0.5 active:cursor-grabbing';

/** This is a separate component, so that chips that cannot be sorted are not rendered again during a drag. */
export function SortedChipItem({
  list,
  index,
  length,
  ...props
}: ChipItemProps & { list: DragList; index: number; length: number }) {
  const { dragging, dropTarget, dropLast } = useDragRow(list, index, length);
  return (
    <ChipItem
      {...props}
      draggable
      onDragStart={(event) => list.start(event, index)}
      onDragOver={(event) => list.over(event, index)}
      className={cn(SORTED_CLASS, dragging && 'opacity-40')}
    >
      {dropTarget && <DropLine className="-left-0.75" />}
      {dropLast && <DropLine className="-right-0.75" />}
    </ChipItem>
  );
}

/** Shown in the middle of the gap between two chips. */
function DropLine({ className }: { className: string }): ReactNode {
  return (
    <span
      data-test="drop-marker"
      className={cn('pointer-events-none absolute inset-y-0 w-0.5 rounded-full bg-primary', className)}
    />
  );
}

function Face({ name, url }: { name: string; url: string | undefined }) {
  if (!url) return <JdenticonAvatar name={name} size={20} className="size-5 shrink-0" />;
  return <img src={url} alt="" className="size-5 shrink-0 rounded-full object-cover" />;
}
