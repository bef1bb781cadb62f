/*
 * Checks what a saved row's form would send after an edit. Each case overrides parts of one base
 * row and of its form, so an empty object as the result means that nothing would be sent.
 */
import { expect, test } from 'vitest';

import type { OwnedScheduledWorkRow } from './scheduled-work-endpoints';
import {
  scheduledWorkChangeOf,
  scheduledWorkFormOf,
  type ScheduledWorkFormValues,
} from './scheduled-work-form';

/**
 * The schedule has no atMinute, so the form fills in 0. That is where the atMinute of the expected
 * schedules comes from.
 */
const ROW: OwnedScheduledWorkRow = {
  workflow_id: 'w',
  name: '提醒',
  is_active: true,
  schedule: '',
  time_zone: null,
  next_run_at: null,
  request: null,
  conversation_id: 'c',
  conversation_title: null,
  conversation_deleted: false,
  shape_intact: true,
  schedule_fields: { mode: 'daily', atHour: 7 },
};

test.each<[string, Partial<OwnedScheduledWorkRow>, Partial<ScheduledWorkFormValues>, object]>([
  ['an untouched form', { schedule_fields: null }, {}, {}],
  ['a field that the mode does not show', {}, { cron: '* * * * *' }, {}],
  ['texts, untrimmed', {}, { name: '提醒 ', timeZone: 'UTC' }, { name: '提醒 ', time_zone: 'UTC' }],
  [
    'weekdays, once each and in order',
    {},
    { mode: 'weekly', weekdays: ['0', '9', '2', '0'] },
    { schedule: { mode: 'weekly', weekdays: ['2', '0'], atHour: 7, atMinute: 0 } },
  ],
  [
    'an emptied hour, which is not midnight',
    {},
    { atHour: ' ' },
    { schedule: { mode: 'daily', atMinute: 0 } },
  ],
  [
    'a work that was rebuilt in the editor',
    { shape_intact: false },
    { name: '新', request: '新' },
    { name: '新' },
  ],
  [
    'a mode of a newer site',
    { schedule_fields: { mode: 'constructor' } },
    { request: '新' },
    { request: '新' },
  ],
])('what is sent after a change of %s', (_, saved, typed, change) => {
  // The typed values are laid over the form of the same row, so a default that the form filled in
  // counts as saved and not as a change.
  const row = { ...ROW, ...saved };
  expect(scheduledWorkChangeOf(row, { ...scheduledWorkFormOf(row), ...typed })).toEqual(change);
});
