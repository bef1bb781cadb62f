/*
 * Picks one time limit as an hour and a minute. Both parts are worked out from `draft` on each
 * render and nothing is kept here, so a pick becomes visible once its patch has changed the draft.
 */
import {
  NO_TIME_LIMIT,
  TIME_LIMIT_WORDS,
} from '@velmora/core/custom-table/field-editor/field-settings-words';
import {
  timeLimitHourPatch,
  timeLimitMinutePatch,
  timeLimitPanelOf,
  type TimeLimitKey,
} from '@velmora/core/custom-table/field-editor/time-limits';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import type { SettingsPanelProps } from '../settings-panel-props';

/** The earliest or the latest time of a range within one day. */
export function TimeLimitPicker({
  draft,
  limit,
  readonly,
  onChange,
}: SettingsPanelProps & { limit: TimeLimitKey }) {
  // Without an hour there is no limit, so the minute stays disabled until an hour is picked. A
  // cleared hour must be passed on as null: `Number(null)` is 0, which is a real hour.
  const { hour, minute, hours, minutes } = timeLimitPanelOf(draft, limit);
  const words = TIME_LIMIT_WORDS[limit];
  return (
    <span className="inline-flex items-center gap-1">
      <SelectGroup
        aria-label={words.hour}
        value={hour}
        options={hours}
        placeholder={NO_TIME_LIMIT}
        clearable
        disabled={readonly}
        onChange={(picked) =>
          onChange(timeLimitHourPatch(draft, limit, picked === null ? null : Number(picked)))
        }
        className="w-20"
      />
      :
      <SelectGroup
        aria-label={words.minute}
        value={minute}
        options={minutes}
        placeholder="00"
        disabled={readonly || hour === null}
        onChange={(picked) => onChange(timeLimitMinutePatch(draft, limit, Number(picked)))}
        className="w-18"
      />
    </span>
  );
}
