/*
 * Draws the inputs of a schedule from the values in `form`, and sends each change out through
 * `onSet` under the name of its field. The mode decides which inputs stand between the mode choice
 * and the time zone; those two are there for every mode. The name of a field then selects its
 * control: text, radio buttons, checkboxes or a number input. Nothing is stored here, so an input
 * shows a change once the caller passes a new `form`.
 */
import {
  EVERY_COUNT_RANGE,
  EVERY_UNIT_OPTIONS,
  type EveryUnit,
  HOUR_RANGE,
  MINUTE_RANGE,
  SCHEDULE_MODE_OPTIONS,
  WEEKDAY_OPTIONS,
} from '@velmora/core/ai-agent/scheduled-work/schedule-fields';
import {
  type ScheduledWorkFormValues,
  type ScheduleField,
  scheduleFieldsShownFor,
  type SetScheduledWorkField,
} from '@velmora/core/ai-agent/scheduled-work/scheduled-work-form';
import {
  CRON_HELP,
  SCHEDULED_WORK_FIELD_LABELS,
  TIME_ZONE_HELP,
} from '@velmora/core/ai-agent/scheduled-work/scheduled-work-words';
import { CheckboxGroup } from '@velmora/ui/form/choices/checkbox-group';
import { Label } from '@velmora/ui/form/label';
import { RadioGroup } from '@velmora/ui/form/choices/radio-group';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';

export interface ScheduleFieldsProps {
  form: ScheduledWorkFormValues;
  onSet: SetScheduledWorkField;
  disabled: boolean;
}

/** The mode, the fields that it needs, and the time zone. */
export function ScheduleFields(props: ScheduleFieldsProps) {
  const { form, onSet, disabled } = props;

  // `empty:hidden` removes the middle row for a mode without fields of its own, so that an empty
  // box does not add a second gap.
  return (
    <>
      <Label label={SCHEDULED_WORK_FIELD_LABELS.mode}>
        <RadioGroup
          aria-label={SCHEDULED_WORK_FIELD_LABELS.mode}
          options={SCHEDULE_MODE_OPTIONS}
          value={form.mode}
          onValueChange={(mode) => onSet('mode', mode)}
          disabled={disabled}
        />
      </Label>
      <div className="flex flex-wrap gap-4 empty:hidden">
        {scheduleFieldsShownFor(form.mode).map((field) => (
          <ShownField key={field} field={field} {...props} />
        ))}
      </div>
      <TextField {...props} field="timeZone" id="scheduled-work-time-zone" help={TIME_ZONE_HELP} />
    </>
  );
}

/**
 * The id is built from the field name, so `atHour` gives 'scheduled-work-atHour' for both the
 * label and the input. The radio and checkbox groups have no single input for a label to point at,
 * and get an `aria-label` instead.
 */
function ShownField({ field, ...props }: ScheduleFieldsProps & { field: ScheduleField }) {
  const { form, onSet, disabled } = props;
  const label = SCHEDULED_WORK_FIELD_LABELS[field];
  const id = `scheduled-work-${field}`;

  // This return and the two after it also narrow the type of `field`. What is left must be a key
  // of the range table below, so a new kind of field needs its own branch or an entry there.
  if (field === 'cron') return <TextField {...props} field={field} id={id} help={CRON_HELP} />;

  if (field === 'everyUnit') {
    return (
      <Label label={label}>
        <RadioGroup
          aria-label={label}
          options={EVERY_UNIT_OPTIONS}
          value={form.everyUnit}
          onValueChange={(unit) => onSet(field, unit)}
          disabled={disabled}
        />
      </Label>
    );
  }

  if (field === 'weekdays') {
    return (
      <Label label={label} className="w-full">
        <CheckboxGroup
          aria-label={label}
          options={WEEKDAY_OPTIONS}
          value={form.weekdays}
          onValueChange={(days) => onSet(field, days)}
          disabled={disabled}
        />
      </Label>
    );
  }

  // The limits of `everyCount` follow the unit that is chosen now, while those of the hour and the
  // minute are fixed. A unit without an entry would give undefined, and spreading that adds no
  // limits to the input.
  const range = {
    everyCount: EVERY_COUNT_RANGE[form.everyUnit as EveryUnit],
    atHour: HOUR_RANGE,
    atMinute: MINUTE_RANGE,
  }[field];
  // The form keeps numbers as text: typing 9 for the hour calls `onSet('atHour', '9')`.
  return (
    <Label label={label} htmlFor={id} className="w-24">
      <TextInput
        id={id}
        type="number"
        {...range}
        step={1}
        value={form[field]}
        onChange={(text) => onSet(field, String(text))}
        disabled={disabled}
      />
    </Label>
  );
}

/**
 * Ties the help text to the input for screen readers: the id 'scheduled-work-cron' makes the help
 * 'scheduled-work-cron-help', which `aria-describedby` names. Spell checking is off because cron
 * expressions and time zone names are not prose.
 */
function TextField({
  form,
  onSet,
  disabled,
  field,
  id,
  help,
}: ScheduleFieldsProps & { field: 'cron' | 'timeZone'; id: string; help: string }) {
  return (
    <Label label={SCHEDULED_WORK_FIELD_LABELS[field]} htmlFor={id} className="w-full">
      <TextInput
        id={id}
        aria-describedby={`${id}-help`}
        spellCheck={false}
        value={form[field]}
        onChange={(text) => onSet(field, String(text))}
        disabled={disabled}
        className="max-w-72"
      />
      <StatusText id={`${id}-help`} size="xs">
        {help}
      </StatusText>
    </Label>
  );
}
