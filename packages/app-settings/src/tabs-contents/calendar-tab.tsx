/*
 * Lets the person choose the time zone and the first weekday of the calendar. There is no save
 * button: both fields call `change` from `useCalendarSettings` with the one setting that was
 * picked, and show what `settings` then holds.
 */
import { CALENDAR_SETTINGS_WORDS, WEEK_STARTS } from '@velmora/core/calendar/calendar-settings';
import { FOLLOW_DEVICE_ZONE, pickedZoneOf, timeZoneOptionsOf } from '@velmora/core/calendar/time-zones';
import { useCalendarSettings } from '@velmora/hooks/calendar/calendar-settings-store';
import { useCurrentTimeZone } from '@velmora/hooks/platform/platform-context';
import { ComboboxSelect } from '@velmora/ui/form/combobox/combobox-select';
import { Label } from '@velmora/ui/form/label';
import { RadioGroup } from '@velmora/ui/form/choices/radio-group';
import { useId, useMemo } from 'react';

/**
 * Renames `weekStart` to `value`, as the radio group expects. The list is fixed, so it is built
 * once.
 */
const WEEK_START_PILLS = WEEK_STARTS.map(({ weekStart, label }) => ({ value: weekStart, label }));

/** How the calendar shows its days on this device. Each choice is saved at once. */
export function CalendarTab() {
  const zoneId = useId();
  const { settings, change } = useCalendarSettings();
  const { timeZone, weekStart } = settings;
  const deviceZone = useCurrentTimeZone().zone();
  // The options depend on the saved zone as well as on the zone of the device, so they are built
  // again when either changes.
  const zones = useMemo(() => timeZoneOptionsOf(deviceZone, timeZone), [deviceZone, timeZone]);

  // A saved zone of `null` means that the calendar follows the device. The combobox needs a value
  // for that choice, so `FOLLOW_DEVICE_ZONE` stands in for it, and `pickedZoneOf` translates the
  // pick back. When the combobox reports `null`, nothing was picked and the setting stays.
  return (
    <div className="max-w-160 space-y-6">
      <Label label={CALENDAR_SETTINGS_WORDS.timeZone} htmlFor={zoneId} size="base" className="max-w-xs">
        <ComboboxSelect
          id={zoneId}
          aria-label={CALENDAR_SETTINGS_WORDS.timeZone}
          options={zones}
          value={timeZone ?? FOLLOW_DEVICE_ZONE}
          onChange={(zone) => zone !== null && change({ timeZone: pickedZoneOf(String(zone)) })}
        />
      </Label>
      <Label label={CALENDAR_SETTINGS_WORDS.weekStart} size="base">
        <RadioGroup
          aria-label={CALENDAR_SETTINGS_WORDS.weekStart}
          options={WEEK_START_PILLS}
          value={weekStart}
          onValueChange={(value) => {
            // The radio group reports a plain value. Looking it up in the offered weekdays gives a
            // typed one, and an unknown value changes nothing.
            const picked = WEEK_STARTS.find((offered) => offered.weekStart === value);
            if (picked) change({ weekStart: picked.weekStart });
          }}
        />
      </Label>
    </div>
  );
}
