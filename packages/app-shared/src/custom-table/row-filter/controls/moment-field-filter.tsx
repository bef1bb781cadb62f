/*
 * Edits a time range with two pickers that work in the zone from `FieldZoneContext`. The start
 * passes through unchanged, but the end is converted in both directions, since it is stored and
 * shown in different zones. Each pick goes through `momentFilterOf` together with the current
 * filter and the side that changed.
 */
import { closingMoment, openingMoment } from '@velmora/core/custom-table/row-filter/moment-bounds';
import { momentFilterOf } from '@velmora/core/custom-table/row-filter/moment-filter';
import { ROW_FILTER_WORDS } from '@velmora/core/custom-table/row-filter/row-filter-words';
import { DatetimePicker } from '@velmora/ui/datetime/datetime-picker';
import { useContext } from 'react';
import { FieldZoneContext } from '../../field-input/row-contexts';
import type { FilterControlProps } from './filter-control-props';

/** Filters a 日期時間 field by its earliest and latest time. */
export function MomentFieldFilter({ line, value, onChange }: FilterControlProps) {
  const { field } = line;
  const zone = useContext(FieldZoneContext);
  // This return has to stay below `useContext`, because hooks must run in the same order at each
  // render.
  if (!field) return null;
  const isDay = field.type === 'datetime' && field.datetime_mode === 'date';
  // A filter of another kind counts as a range that is open on both sides.
  const { from, to } = value?.kind === 'moment' ? value : { from: null, to: null };
  // The filter stores its last day in the time zone of the device, and the picker needs it in `zone`.
  const sides = { from, to: to && openingMoment(closingMoment(to), zone) };
  const pickerOf = (side: 'from' | 'to', placeholder: string) => (
    <DatetimePicker
      value={sides[side]}
      mode={isDay ? 'date' : 'datetime'}
      placeholder={placeholder}
      zone={zone}
      onChange={(picked) => {
        // Reverses the conversion in `sides`: the picked end is read in `zone` and stored in the
        // zone of the device. A cleared end is not a string and is passed on as it is. Changing
        // only one of the two conversions could make the shown day differ from the picked one.
        const isEnd = side === 'to' && typeof picked === 'string';
        const moment = isEnd ? openingMoment(closingMoment(picked, zone)) : picked;
        onChange(momentFilterOf(line, side, moment, value));
      }}
    />
  );
  return (
    <div role="group" aria-label={line.name} className="flex min-w-0 flex-col gap-1.5">
      {pickerOf('from', ROW_FILTER_WORDS.startMoment)}
      {pickerOf('to', ROW_FILTER_WORDS.endMoment)}
    </div>
  );
}
