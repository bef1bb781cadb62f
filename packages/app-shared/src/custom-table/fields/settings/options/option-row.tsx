import { cn } from '@velmora/core/cn';
import { removeOptionLabel } from '@velmora/core/custom-table/field-editor/field-settings-words';
import type { FieldOption } from '@velmora/core/custom-table/field/custom-table-field';
import type { OptionColor } from '@velmora/core/custom-table/option-colors/option-colors';
import { DRAG_TO_SORT_WORDS } from '@velmora/core/drag/drag-list';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { DragGrip } from '@velmora/ui/drag/drag-grip';
import { DropMarker } from '@velmora/ui/drag/drop-marker';
import type { DragList } from '@velmora/ui/drag/use-drag-list';
import { useDragRow } from '@velmora/ui/drag/use-drag-row';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { OptionColorMenu } from './option-color-menu';
import { OptionNameInput } from './option-name-input';

interface OptionRowProps {
  option: FieldOption;
  index: number;
  count: number;
  color: OptionColor | null;
  readonly: boolean;
  drag: DragList;
  /** Returns false for a name that was refused. */
  onRename: (name: string) => boolean;
  onColor: (color: OptionColor | null) => void;
  onRemove: () => void;
}

/** One choice of a 選項 field. */
export function OptionRow(props: OptionRowProps) {
  const { option, index, count, color, readonly, drag, onRename, onColor, onRemove } = props;
  const { dragging, dropTarget, dropLast } = useDragRow(drag, null, index, count);
  const removeLabel = removeOptionLabel(option.name);
  return (
    <li
      data-test="field-option"
      onDragOver={(event) => drag.over(event, null, index)}
      onDrop={(event) => drag.drop(event, null)}
      className={cn('relative flex items-center gap-2', dragging && 'opacity-40')}
    >
      {dropTarget && <DropMarker axis="y" side="before" tight />}
      <DragGrip
        disabled={readonly}
        label={DRAG_TO_SORT_WORDS}
        tooltip={DRAG_TO_SORT_WORDS}
        onDragStart={(event) => drag.start(event, null, index)}
        onDragEnd={drag.end}
      />
      <OptionColorMenu name={option.name} color={color} readonly={readonly} onPick={onColor} />
      <OptionNameInput name={option.name} onRename={onRename} />
      <Tooltip content={removeLabel}>
        <IconButton label={removeLabel} disabled={readonly} onClick={onRemove}>
          <Icon name="x" />
        </IconButton>
      </Tooltip>
      {dropLast && <DropMarker axis="y" side="after" tight />}
    </li>
  );
}
