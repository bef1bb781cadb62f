/*
 * Edits the mode of a date and time field and, for a range, whether it stays within one day and
 * between which times. The rows depend on each other through `draft`: a change goes out as a
 * patch, and the next draft decides which rows are shown. The time limits are read and patched by
 * `TimeLimitPicker`, once for each end of the range.
 */
import {
  DATETIME_MODES,
  FIELD_SETTINGS_WORDS,
  RANGE_SCOPES,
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
import { FieldSettingRow, SETTING_SELECT_CLASS } from '../field-setting-row';
import type { SettingsPanelProps } from '../settings-panel-props';

const { datetimeMode, rangeScope, timeLimits } = FIELD_SETTINGS_WORDS;

/**
 * The select needs string values, while the draft holds a boolean: 'same-day' stands for true in
 * `datetime_same_day` and 'many-days' for false.
 */
const SCOPES = [
  { value: 'same-day', label: RANGE_SCOPES.sameDay },
  { value: 'many-days', label: RANGE_SCOPES.manyDays },
];

export function FieldDatetimeSettings(props: SettingsPanelProps) {
  const { draft, readonly, onChange } = props;
  // Mode 'range' with `datetime_same_day` true shows all three rows, with false it shows two, and
  // any other mode shows the mode row alone, whatever `datetime_same_day` holds.
  const isRange = draft.datetime_mode === 'range';
  return (
    <>
      <FieldSettingRow title={datetimeMode}>
        <SelectGroup
          aria-label={datetimeMode}
          value={draft.datetime_mode}
          options={DATETIME_MODES}
          disabled={readonly}
          onChange={(picked) => {
            // Only the value of a known mode reaches the patch; a picked value without an entry is
            // ignored.
            const mode = DATETIME_MODES.find(({ value }) => value === picked);
            if (mode) onChange({ datetime_mode: mode.value });
          }}
          className={SETTING_SELECT_CLASS}
        />
      </FieldSettingRow>
      {isRange && (
        <FieldSettingRow title={rangeScope}>
          <SelectGroup
            aria-label={rangeScope}
            value={draft.datetime_same_day ? 'same-day' : 'many-days'}
            options={SCOPES}
            disabled={readonly}
            onChange={(picked) => onChange({ datetime_same_day: picked === 'same-day' })}
            className={SETTING_SELECT_CLASS}
          />
        </FieldSettingRow>
      )}
      {isRange && draft.datetime_same_day && (
        <FieldSettingRow title={timeLimits}>
          <TimeLimitPicker {...props} limit="datetime_min_time" />
          <span className="text-muted">～</span>
          <TimeLimitPicker {...props} limit="datetime_max_time" />
        </FieldSettingRow>
      )}
    </>
  );
}

/** The earliest or the latest time of a range within one day. */
export function TimeLimitPicker({
  draft,
  limit,
  readonly,
  onChange,
}: SettingsPanelProps & { limit: TimeLimitKey }) {
  // A null `hour` means that there is no limit, and the minute select is then disabled. Clearing
  // the hour passes null on as it is, because `Number(null)` is 0 and would set the limit to
  // midnight.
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
