/*
 * Draws one picture tile with its thumbnail, a button to remove it and the markers that show where
 * a dragged picture would land. The tile changes nothing itself: presses go to the callbacks, and
 * `drag` follows the dragging by the `index` of the tile.
 */
import { cn } from '@velmora/core/look/cn';
import type { FieldPicture } from '@velmora/core/custom-table/field-input/picture-values';
import {
  pictureOpenLabel,
  pictureRemoveLabel,
  pictureReplaceLabel,
} from '@velmora/core/custom-table/field-input/picture-words';
import { Icon } from '@velmora/ui/button/icon';
import { DropMarker } from '@velmora/ui/drag/drop-marker';
import type { DragList } from '@velmora/ui/drag/use-drag-list';
import { useDragRow } from '@velmora/ui/drag/use-drag-row';
import { PictureThumb } from './picture-thumb';

interface EditablePictureProps {
  picture: FieldPicture;
  index: number;
  length: number;
  /**
   * Also selects the label, which must name what the press does: the label for opening goes with
   * `onOpen`, the one for replacing with `onReplace`.
   */
  isOneOfMany: boolean;
  drag: DragList;
  inGrid: boolean;
  onOpen: () => void;
  onReplace: () => void;
  onRemove: () => void;
}

/**
 * A picture that can be removed. In a field with several pictures it can be dragged, and a press opens it. In a field
 * with one picture, a press replaces it.
 */
export function EditablePicture({
  picture,
  index,
  length,
  isOneOfMany,
  drag,
  inGrid,
  onOpen,
  onReplace,
  onRemove,
}: EditablePictureProps) {
  // A tile marks the gap before itself. No tile follows the last one to mark the end of the list,
  // so `dropLast` puts a marker behind it.
  const { dragging, dropTarget, dropLast } = useDragRow(drag, index, length);
  return (
    <div
      draggable={isOneOfMany}
      onDragStart={(event) => isOneOfMany && drag.start(event, index)}
      onDragOver={(event) => drag.over(event, index)}
      onDrop={drag.drop}
      className={cn('relative', dragging && 'opacity-40')}
    >
      {dropTarget && <DropMarker axis="x" side="before" />}
      {dropLast && <DropMarker axis="x" side="after" />}
      <PictureThumb
        picture={picture}
        label={(isOneOfMany ? pictureOpenLabel : pictureReplaceLabel)(picture, index)}
        inGrid={inGrid}
        onPress={isOneOfMany ? onOpen : onReplace}
      />
      <button
        type="button"
        aria-label={pictureRemoveLabel(picture, index)}
        onClick={onRemove}
        className="absolute -top-1.5 -right-1.5 flex size-5 cursor-pointer items-center justify-center rounded-full border border-edge bg-surface-2 text-xs hover:bg-surface"
      >
        <Icon name="x" />
      </button>
    </div>
  );
}
