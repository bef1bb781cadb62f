import { cn } from '@velmora/core/look/cn';
import { itemPickLabel, type ItemPick } from '@velmora/core/workflow/node-data/schema-list';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { useMemo } from 'react';

/** A longer list would take long to open, and its items look alike. */
const MOST_CHOICES = 200;

export interface ItemPickerProps {
  pick: ItemPick;
  label: string;
  onPick: (at: number) => void;
  className?: string;
}

/** Chooses the item whose values are shown beside the fields. */
export function ItemPicker({ pick: { at, count }, label, onPick, className }: ItemPickerProps) {
  const options = useMemo(
    () =>
      Array.from({ length: Math.min(count, MOST_CHOICES) }, (_, place) => ({
        value: place,
        label: itemPickLabel({ at: place, count }),
      })),
    [count],
  );
  return (
    <SelectGroup
      value={at}
      options={options}
      aria-label={label}
      onChange={(place) => onPick(Number(place))}
      note={count > MOST_CHOICES ? `這裡只列出前 ${MOST_CHOICES} 筆。` : undefined}
      className={cn('h-6 w-auto px-2 py-0 text-xs', className)}
    />
  );
}
