import { cn } from '@velmora/core/look/cn';
import { DropMarker } from '@velmora/ui/drag/drop-marker';
import { useDropMarks, type ItemPlace, type ListDivider } from './two-part-item';

export interface TwoPartDividerProps<Item> extends ItemPlace<Item | ListDivider> {
  item: ListDivider;
  hook?: string;
}

/**
 * The divider cannot be dragged. A card that is dropped on its upper half becomes the last shown one, and on its lower
 * half the first hidden one.
 */
export function TwoPartDivider<Item>({ item, hook, ...place }: TwoPartDividerProps<Item>) {
  const { drag, layout, position } = place;
  const { before, after } = useDropMarks(place);
  const axis = layout.axisOf(item);
  return (
    <div
      data-test={hook}
      onDragOver={(event) => drag.over(event, position, axis)}
      onDrop={drag.drop}
      className={cn('relative pt-3', layout.spanOf(item))}
    >
      <div className={cn('border-t', before ? 'border-primary ring-1 ring-primary' : 'border-line')} />
      <h3 className="pt-3 pb-1 text-sm font-semibold">隱藏欄位</h3>
      {after && <DropMarker axis={axis} side="after" />}
    </div>
  );
}
