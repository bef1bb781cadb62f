/*
 * Shows a stored date or range as plain text if it is read-only, and otherwise in a picker that
 * reports straight to `onChange`. Both ways start from the same parsed value and time zone.
 */
import { datetimeValueOf } from '@velmora/core/custom-table/field-input/datetime-value';
import { datetimeDraftOf, draftTexts, pickerShowsTime } from '@velmora/core/datetime/datetime-picker-draft';
import { DatetimePicker } from '@velmora/ui/datetime/datetime-picker';
import { DatetimeTriggerText } from '@velmora/ui/datetime/datetime-trigger';
import { useContext } from 'react';
import type { FieldKindProps } from './field-input-props';
import { FieldZoneContext } from './row-contexts';
import { ShownValue } from './shown-value';

export function FieldDatetimeInput({ field, value, readonly, wide, inGrid, onChange }: FieldKindProps) {
  const stored = datetimeValueOf(value);
  const mode = field.datetime_mode;
  // Read before the read-only return, because React needs the same hooks on each render even if
  // `readonly` changes. The zone decides the day: 2026-10-07T10:00Z is drawn as 2026-10-08 in
  // Pacific/Kiritimati, 14 hours ahead of UTC.
  const zone = useContext(FieldZoneContext);
  if (readonly) {
    const isRange = mode === 'range';
    const showsTime = pickerShowsTime({ mode });
    const texts = draftTexts(datetimeDraftOf(stored, isRange, showsTime, zone), isRange, showsTime);
    return (
      <ShownValue inGrid={inGrid}>
        <DatetimeTriggerText {...texts} wide={wide} placeholder="" />
      </ShownValue>
    );
  }
  return (
    <DatetimePicker
      label={field.name}
      value={stored}
      mode={mode}
      wide={wide}
      sameDay={field.datetime_same_day}
      minTime={field.datetime_min_time}
      maxTime={field.datetime_max_time}
      zone={zone}
      onChange={onChange}
    />
  );
}
