/*
 * Checks when the text in a filter input is reported, and when a value from outside may replace
 * it. `openBox` plays the page: each reported value goes into `reported` and then comes back
 * through `follow` in a microtask, as it would after a render. Time passes only through `pass`,
 * and a pause is over after 300.
 */
import type { FieldFilterValue } from '@velmora/core/custom-table/row-filter/field-filter';
import type { FilterLine } from '@velmora/core/custom-table/row-filter/filter-line';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { createFilterBox, NUMBER_FILTER_BOX, TEXT_FILTER_BOX, type FilterBoxKind } from './filter-box';

/** An input whose filter becomes `kept` when it is emptied. */
function openBox<Words>(kind: FilterBoxKind<Words>, kept: FieldFilterValue | null = null) {
  const line: FilterLine = {
    key: '1',
    name: '欄位',
    kind: 'text',
    fieldType: 'string',
    field: null,
  };
  const timers = createHandTimers();
  const reported: (FieldFilterValue | null)[] = [];
  const propsOf = (value: FieldFilterValue | null) => ({
    line,
    value: value ?? kept,
    onChange(next: FieldFilterValue | null) {
      reported.push(next);
      follow(next);
    },
  });
  const box = createFilterBox(kind, propsOf(null), { timers });
  const follow = (value: FieldFilterValue | null) => {
    // The page is drawn after the input has reported its value.
    queueMicrotask(() => box.getState().follow(propsOf(value)));
  };
  // The spread copies the state as it was at the start, so `typed` has to read the box again each
  // time.
  return { ...box.getState(), typed: () => box.getState().typed, reported, follow, pass: timers.pass };
}

const text = (contains: string): FieldFilterValue => ({ kind: 'text', fieldType: 'string', contains });

test('typed text is reported once, after a pause in the typing or when the focus is lost', async () => {
  const { type, flush, typed, reported, follow, pass } = openBox(TEXT_FILTER_BOX);
  type('潮');
  await pass(200);
  type('潮間 ');
  await pass(200);
  // The second text restarted the pause, so only 200 of its 300 have passed.
  expect(reported).toEqual([]);
  await pass(100);
  expect([reported, typed()]).toEqual([[text('潮間 ')], '潮間 ']);

  type('  ');
  flush();
  await pass(300);
  // The flush ended the pause, so waiting longer reports nothing more. Blank text means the same
  // filter as no text, so the spaces stay in the input.
  expect([reported.slice(1), typed()]).toEqual([[null], '  ']);

  type('燈');
  follow(text('海'));
  await pass(300);
  // A new filter from outside replaces the text and stops its pause, so `燈` is never reported.
  expect([reported.length, typed()]).toEqual([2, '海']);
});

test('text that an input method is composing is neither reported nor replaced', async () => {
  const { type, compose, typed, reported, follow, pass } = openBox(TEXT_FILTER_BOX);
  type('潮');
  compose(true);
  type('潮ㄐ');
  follow(text('海'));
  await pass(1000);
  // The box takes note of the filter from outside, but does not put it over the unfinished text.
  expect([reported, typed()]).toEqual([[], '潮ㄐ']);
  type('潮間');
  // The end of composing starts a pause with the current text, without another call of `type`.
  compose(false);
  await pass(300);
  expect(reported).toEqual([text('潮間')]);
});

test('a filter that cannot be empty shows its value again', async () => {
  const { type, typed, reported, pass } = openBox(TEXT_FILTER_BOX, text('茶'));
  expect(typed()).toBe('茶');
  type('');
  expect(typed()).toBe('');
  await pass(300);
  // The value from outside was `茶` all along, so the box sees no change in it. The text comes back
  // because the box remembers that it was just emptied.
  expect([reported, typed()]).toEqual([[null], '茶']);
});

test('if a limit of a number filter is empty or not a number, there is no limit', async () => {
  const { type, typed, reported, pass } = openBox(NUMBER_FILTER_BOX);
  const bounds = (min: number | null, max: number | null) => ({
    kind: 'number',
    fieldType: 'string',
    min,
    max,
  });
  for (const [min, max] of [
    ['0', ''],
    ['1.50', 'x'],
    ['', '-2e3'],
    [' ', 'Infinity'],
  ] as const) {
    type({ min, max });
    await pass(300);
  }
  // 0 counts as a limit, `1.50` becomes 1.5 and `-2e3` becomes -2000. With no usable limit on
  // either side, null is reported.
  expect(reported).toEqual([bounds(0, null), bounds(1.5, null), bounds(null, -2000), null]);
  // The unusable texts mean the same as two empty ones, so they are not replaced.
  expect(typed()).toEqual({ min: ' ', max: 'Infinity' });
});
