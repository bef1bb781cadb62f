/*
 * Turns a saved row into the texts of a form, and a form back into the data that is sent. To find
 * a change, the saved row is first made into a form and then into a draft, just like the edited
 * form, so defaults that were filled in do not look like edits. Fields that the mode hides stay in
 * the form but are dropped from the draft. The functions store nothing, so the caller keeps the
 * form and passes it in.
 */
import { holdsSameData } from '../../value/holds-same-data';
import { type ScheduleMode, FIELDS_OF_MODE, WEEKDAY_OPTIONS } from './schedule-fields';
import type { OwnedScheduledWorkRow, Schedule } from './scheduled-work-endpoints';

/** Numbers are kept as they were typed. Only the site checks them. */
export interface ScheduledWorkFormValues {
  name: string;
  request: string;
  mode: string;
  everyCount: string;
  everyUnit: string;
  atHour: string;
  atMinute: string;
  weekdays: readonly string[];
  cron: string;
  timeZone: string;
}

export type SetScheduledWorkField = <Field extends keyof ScheduledWorkFormValues>(
  field: Field,
  value: ScheduledWorkFormValues[Field],
) => void;

export type ScheduleField = (typeof FIELDS_OF_MODE)[ScheduleMode][number];

export interface ScheduledWorkDraft {
  name: string;
  request: string;
  schedule: Schedule;
  time_zone: string;
}

/**
 * These fill each field that a saved schedule lacks, also the hidden ones, so that a switch of the
 * mode starts from usable values. A new form starts as daily at 9:00.
 */
const DEFAULTS = {
  mode: 'daily',
  everyCount: 1,
  everyUnit: 'hours',
  atHour: 9,
  atMinute: 0,
  weekdays: ['1'],
  cron: '0 9 * * *',
};

export function scheduledWorkFormOf(row: OwnedScheduledWorkRow): ScheduledWorkFormValues {
  return {
    name: row.name,
    request: row.request ?? '',
    ...scheduleValuesOf(row.schedule_fields),
    timeZone: row.time_zone ?? '',
  };
}

export function newScheduledWorkForm(deviceTimeZone: string): ScheduledWorkFormValues {
  return { name: '', request: '', ...scheduleValuesOf(null), timeZone: deviceTimeZone };
}

/** No fields for a mode that this build does not know. */
export function scheduleFieldsShownFor(mode: string): readonly ScheduleField[] {
  // An inherited name such as 'constructor' would pass an `in` check and give a function instead
  // of a list, so only own keys count.
  return Object.hasOwn(FIELDS_OF_MODE, mode) ? FIELDS_OF_MODE[mode as ScheduleMode] : [];
}

/** The schedule with only the fields of its mode. */
export function scheduleOf(form: ScheduledWorkFormValues): Schedule {
  // The weekdays are filtered from the options and not from the form, which puts them in the order
  // of the options and drops repeated and unknown ones: ['0', '9', '2', '0'] becomes ['2', '0'].
  const all: Required<Record<ScheduleField, unknown>> & Omit<Schedule, 'mode'> = {
    everyCount: numberOf(form.everyCount),
    everyUnit: form.everyUnit,
    atHour: numberOf(form.atHour),
    atMinute: numberOf(form.atMinute),
    weekdays: WEEKDAY_OPTIONS.map(({ value }) => value).filter((day) => form.weekdays.includes(day)),
    cron: form.cron,
  };
  // An unknown mode is kept, but no other field goes with it. A number that could not be read
  // stays as an undefined field, which JSON leaves out.
  return {
    mode: form.mode,
    ...Object.fromEntries(scheduleFieldsShownFor(form.mode).map((field) => [field, all[field]])),
  };
}

/**
 * Whether everything can be changed here. After a change of its structure in the workflow editor, only the name can.
 */
export function canChangeWholeWork(row: OwnedScheduledWorkRow): boolean {
  return row.shape_intact;
}

export function scheduledWorkChangeOf(
  row: OwnedScheduledWorkRow,
  form: ScheduledWorkFormValues,
): Partial<ScheduledWorkDraft> {
  const saved = draftOf(scheduledWorkFormOf(row));
  // The schedule is one value here, so a change of only the hour sends the whole schedule.
  // Comparing JSON text works because both drafts are built by the same code and have their keys
  // in the same order.
  const changed = Object.entries(draftOf(form)).filter(
    ([key, value]) =>
      (key === 'name' || canChangeWholeWork(row)) &&
      JSON.stringify(value) !== JSON.stringify(saved[key as keyof ScheduledWorkDraft]),
  );
  return Object.fromEntries(changed);
}

export function newScheduledWorkDraftOf(form: ScheduledWorkFormValues, conversationId: string) {
  return { ...draftOf(form), conversation_id: conversationId };
}

/**
 * An edit that would not be sent, such as one in a hidden field, does not count as a change.
 */
export function scheduledWorkFormChanged(row: OwnedScheduledWorkRow, form: ScheduledWorkFormValues): boolean {
  return Object.keys(scheduledWorkChangeOf(row, form)).length > 0;
}

export function newScheduledWorkFormChanged(
  form: ScheduledWorkFormValues,
  conversationId: string,
  deviceTimeZone: string,
): boolean {
  // Pass the time zone with which the form was started. With another one, an untouched form counts
  // as changed.
  return (
    conversationId !== '' || !holdsSameData(draftOf(form), draftOf(newScheduledWorkForm(deviceTimeZone)))
  );
}

/** The form after a save: the values that the site returned, except for fields that were edited during the save. */
export function formAfterSave(
  row: OwnedScheduledWorkRow,
  sent: ScheduledWorkFormValues,
  now: ScheduledWorkFormValues,
): ScheduledWorkFormValues {
  // The weekdays are compared by reference, so a new array counts as an edit even if it holds the
  // same days.
  const typedSince = Object.entries(now).filter(
    ([key, value]) => value !== sent[key as keyof ScheduledWorkFormValues],
  );
  return { ...scheduledWorkFormOf(row), ...Object.fromEntries(typedSince) };
}

function draftOf(form: ScheduledWorkFormValues): ScheduledWorkDraft {
  return { name: form.name, request: form.request, schedule: scheduleOf(form), time_zone: form.timeZone };
}

/**
 * A saved 0 must survive, so `??` is used: an atHour of 0 stays midnight, where `||` would give 9.
 * The weekdays are copied so that no form shares the array of the defaults.
 */
function scheduleValuesOf(fields: Schedule | null) {
  return {
    mode: fields?.mode ?? DEFAULTS.mode,
    everyCount: String(fields?.everyCount ?? DEFAULTS.everyCount),
    everyUnit: fields?.everyUnit ?? DEFAULTS.everyUnit,
    atHour: String(fields?.atHour ?? DEFAULTS.atHour),
    atMinute: String(fields?.atMinute ?? DEFAULTS.atMinute),
    weekdays: [...(fields?.weekdays ?? DEFAULTS.weekdays)],
    cron: fields?.cron ?? DEFAULTS.cron,
  };
}

/** An empty box gives undefined, so that the site refuses it. A 0 would mean midnight. */
function numberOf(text: string): number | undefined {
  // Number(' ') is 0, so blank text has to be caught first. '7' gives 7 and 'x' gives undefined,
  // but '99' passes, because ranges are not checked here.
  const number = text.trim() === '' ? Number.NaN : Number(text);
  return Number.isFinite(number) ? number : undefined;
}
