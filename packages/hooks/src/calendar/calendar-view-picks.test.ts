/*
 * Checks what the calendar settings of a view would save, and when they cannot be saved. Each test
 * gets its own field store and opened view from `openBox`, so no choice carries over between
 * boxes. It then chooses through the pick stores or changes field types, and compares what the
 * picks return.
 */
import { tableViewShapes } from '@velmora/core/table-view/table-view';
import type { PickableFields } from '@velmora/core/table-view/picks/pickable-fields';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { createStore } from 'zustand/vanilla';
import { calendarViewPicks } from './calendar-view-picks';

function openBox({ sendsFields = false } = {}) {
  // `until` has no id, so a save can refer to it only by its place in `order`.
  const fields = createStore<PickableFields>(() => ({
    order: ['time', 'kind', 'until'],
    drafts: {
      time: { id: 1, name: '時間', type: 'datetime', is_hidden: false },
      kind: { id: 2, name: '種類', type: 'select', is_hidden: false },
      until: { name: '截止', type: 'datetime', is_hidden: false },
    },
    builtinHidden: { title: false, content: false },
    builtinLabels: { title: '', content: '' },
  }));
  const openedView = v.parse(tableViewShapes.calendar, {
    id: 'v',
    name: '行程',
    custom_table_id: 't',
    calendar_field_id: 1,
    calendar_title_picks: ['title'],
    calendar_color_field_id: 2,
  });
  const picks = calendarViewPicks({
    fields,
    sendsFields: () => sendsFields,
    editable: () => true,
    openedView,
  });
  // Replaces one draft in the shared store, so the existing picks meet the new type without being
  // created again.
  const retype = (key: string, type: string) =>
    fields.setState(({ drafts }) => ({ drafts: { ...drafts, [key]: { ...drafts[key]!, type } } }));
  return { picks, retype };
}

test('a save sends only changed values, and refers to the 行事曆欄位 by its index if it also sends the fields', () => {
  const { picks } = openBox();
  expect([picks.part.dirty(), picks.piece()]).toEqual([false, {}]);
  picks.colorField.getState().choose(null);
  expect(picks.piece()).toEqual({ calendar_color_field_id: null });

  const { picks: withFields } = openBox({ sendsFields: true });
  withFields.field.getState().choose('until');
  withFields.titlePicks.getState().choose(['kind']);
  // `until` is third in `order`, hence index 2. `kind` is second there, so the 2 in `field:2` is
  // its id.
  expect(withFields.piece()).toEqual({ calendar_field_index: 2, calendar_title_picks: ['field:2'] });
  // Changing a field clears the setting that uses it, unless the same save sends a new value for it, as here.
  const own = { view_id: 'v', view_name: '', kind: 'calendar', pick: 'calendar_field_id', field_id: 1 };
  expect(withFields.keepsOwn(own)).toBe(true);
});

test('a calendar without a 行事曆欄位 cannot be saved, and shows why', () => {
  const { picks, retype } = openBox();
  expect([picks.part.incomplete?.(), picks.warning()]).toEqual([false, null]);
  retype('time', 'string');
  expect({ incomplete: picks.part.incomplete?.(), titleDisabled: picks.titleDisabled() }).toEqual({
    incomplete: true,
    titleDisabled: true,
  });
  // `until` is still a datetime field, so there is one left to choose.
  expect(picks.warning()).toContain('先選一個');
  retype('until', 'string');
  // Now no datetime field is left, so one must be added first.
  expect(picks.warning()).toContain('先新增一個');
  // `kind` is the saved colour field, and as a string it can no longer give the colour.
  retype('kind', 'string');
  expect(picks.clearedLines()).toHaveLength(1);
});
