/*
 * Checks what the filters of a page's views look like in three places: in the memory of a window,
 * in the storage of the device, and in the request for the rows. `openDevice` holds one stored
 * text that all its windows share, so a test can let two windows disagree, fill the storage or go
 * offline midway. Changes through `set` and `clear` answer with a boolean, while those found by
 * `follow` are counted in `reads`.
 */
import {
  viewRowFilterBasis,
  type RowFilterBasis,
} from '@velmora/core/custom-table/row-filter/row-filter-basis';
import { rowFilterOf } from '@velmora/core/custom-table/row-filter/shown-row-filter';
import { customTableShape } from '@velmora/core/custom-table/table/custom-table';
import { tableViewShapes } from '@velmora/core/table-view/table-view';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { createRowFilterStore } from './row-filter-store';

/**
 * The table has one field with the id 1, so a filter stored under 9 belongs to a field that it
 * lacks.
 */
const pickedTable = v.parse(customTableShape, { id: 't', name: '書', fields: [{ id: 1, type: 'string' }] });

/** A view of a table with one 文字 field. It may have a default filter. */
function basisOf(id: string, contains?: string, isSwitched = false): RowFilterBasis {
  // Without `contains`, the spread adds nothing and the view has no default filter.
  const pickedView = v.parse(tableViewShapes.board, {
    id,
    name: id,
    custom_table_id: 't',
    ...(contains && {
      field_layout: [{ entry: 'field:1', default_filter: { contains }, keeps_default_filter: isSwitched }],
    }),
  });
  return viewRowFilterBasis({ pickedView, pickedTable, currentUser: null });
}

/**
 * Filters of the title are stored under the key `title`, those of the text field under its id.
 */
const title = (contains: string) => ({ kind: 'text', fieldType: 'title', contains }) as const;
const text = (contains: string) => ({ kind: 'text', fieldType: 'string', contains }) as const;

function openDevice(kept: object = {}) {
  let stored: string | null = JSON.stringify(kept);
  let isFull = false;
  let isOffline = false;
  const localMemory = {
    read: () => stored,
    write(_: string, next: string) {
      // The old text stays stored if a write fails.
      if (isFull) throw new DOMException('full');
      stored = next;
    },
  };
  return {
    stored: () => JSON.parse(stored ?? 'null') as unknown,
    fill: () => void (isFull = true),
    setOffline: (offline: boolean) => void (isOffline = offline),
    /** A window of the page. `reads` counts the reads that were not caused by `set` or `clear`. */
    openWindow() {
      let reads = 0;
      const store = createRowFilterStore({
        page: 'board',
        localMemory,
        mayLackFields: () => isOffline,
        onChangedWithoutSet: () => reads++,
      });
      // Reads the store anew, because the `kept` that is spread below is the one from the opening
      // of the window.
      const sent = (basis: RowFilterBasis) => rowFilterOf(store.getState().kept, basis).wire?.filters ?? null;
      return { ...store.getState(), sent, reads: () => reads };
    },
  };
}

test('the first change by a person is stored together with the default filter of the view', () => {
  const device = openDevice();
  const page = device.openWindow();
  const view = basisOf('v', '茶');
  expect(page.set(view, 'title', title('綠'))).toBe(true);
  // The same filter again leaves the request as it was, so the rows need not be read.
  expect(page.set(view, 'title', title('綠'))).toBe(false);
  expect(device.stored()).toEqual({ v: { 1: text('茶'), title: title('綠') } });
  expect(page.clear(view)).toBe(true);
  // The empty entry records that the filter was cleared. Without it, the default filter `茶` would
  // apply again.
  expect(device.stored()).toEqual({ v: {} });

  // If a view has no default filter and its filter is emptied, nothing is stored.
  page.set(basisOf('w'), 'title', title('綠'));
  page.set(basisOf('w'), 'title', null);
  expect(device.stored()).toEqual({ v: {} });

  // Without a table nothing is changed or stored.
  expect(page.set({ ...view, table: null }, 'title', title('綠'))).toBe(false);
  device.fill();
  expect(page.set(view, 'title', title('紅'))).toBe(true);
  // The write failed, but the window goes on with the new filter from its memory.
  expect(page.sent(view)).toEqual({ title: { contains: '紅' } });
});

test('a filter that another window has removed stays removed', () => {
  const a = basisOf('a');
  const b = basisOf('b');
  const device = openDevice({ a: { title: title('x') }, b: { title: title('y') } });
  const [one, two] = [device.openWindow(), device.openWindow()];
  // The views given to `follow` are compared on each later change. Without view a here, the `set`
  // for view b below would not notice that a has changed.
  one.follow([a, b]);
  two.clear(a);
  // Nothing has made this window read the storage again yet, so it still uses its own copy.
  expect(one.sent(a)).not.toBeNull();

  // Setting the same filter again changes nothing for view b, but reveals that another window has cleared the filter of
  // view a.
  expect(one.set(b, 'title', title('y'))).toBe(true);
  expect(one.sent(a)).toBeNull();
  expect(device.stored()).toEqual({ b: { title: title('y') } });
});

test('the rows are read again if saving the view has changed its default filter', () => {
  const device = openDevice({ own: { title: title('x'), 9: text('gone') } });
  const page = device.openWindow();
  page.follow([basisOf('v', '茶'), basisOf('own', '茶')]);
  // The filter of the missing field 9 is removed from the device. It was not part of the request,
  // so this causes no read.
  expect(device.stored()).toEqual({ own: { title: title('x') } });
  page.follow([basisOf('v', '茶'), basisOf('own', '米')]);
  // View `own` has a filter by the person, so a new default filter does not change its rows.
  expect(page.reads()).toBe(0);
  page.follow([basisOf('v', '米'), basisOf('own', '米', true)]);
  page.follow([basisOf('v', '米'), basisOf('own', '米', true)]);
  // View `v` has nothing stored, so its change from `茶` to `米` changes the rows. The second call
  // finds the same defaults as the first and adds no read.
  expect(page.reads()).toBe(1);
});

test('offline, the filter of a field that the stored table lacks is kept until the site has sent the table', () => {
  const device = openDevice({ v: { title: title('x'), 9: text('new') } });
  const page = device.openWindow();
  const view = basisOf('v');
  device.setOffline(true);
  page.follow([view]);
  page.set(view, 'title', title('y'));
  expect(page.sent(view)).toEqual({ title: { contains: 'y' } });
  // The request leaves out field 9, but `set` starts from the stored entry while offline, so that
  // filter survives the change of the title.
  expect(device.stored()).toEqual({ v: { title: title('y'), 9: text('new') } });
  page.set(view, 'title', null);
  expect(device.stored()).toEqual({ v: { 9: text('new') } });

  device.setOffline(false);
  page.follow([view]);
  // With the table up to date, field 9 is known to be gone. Its filter was the last one of a view
  // without a default, so the whole entry goes.
  expect(device.stored()).toEqual({});
});

// Covers empty text, broken JSON, and valid JSON that is not a map of filters.
test.each(['', '{', '[]', '3'])('if the device has stored %j, there is no filter', (text) => {
  const localMemory = { read: () => text, write() {} };
  const store = createRowFilterStore({
    page: 'board',
    localMemory,
    mayLackFields: () => false,
    onChangedWithoutSet() {},
  });
  expect(store.getState().kept).toEqual({});
});
