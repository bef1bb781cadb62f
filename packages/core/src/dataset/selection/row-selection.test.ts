/*
 * Tests the row selection as plain values, without a grid. Both forms of a selection are covered:
 * a list of ticked ids, and all matching rows with exceptions. The two helpers below build either
 * form, and READ stands for the visible rows from the top. Where a test uses toBe, it is the
 * identity of the object that matters, not just its content.
 */
import { expect, test } from 'vitest';
import {
  EVERY_MATCHING_ROW,
  forgetRows,
  leaveOutRow,
  NO_SELECTION,
  withAllToggled,
  rowIsTicked,
  selectedCount,
  selectionBody,
  selectionIsEmpty,
  selectionIsOverLimit,
  settledSelection,
  tickRange,
  tickRow,
  canSelectAll,
  selectAllState,
  type RowSelectionValue,
} from './row-selection';

const ticked = (...ids: string[]): RowSelectionValue => ({ kind: 'ticked', ids: new Set(ids) });
const allBut = (...ids: string[]): RowSelectionValue => ({ kind: 'matching', except: new Set(ids) });
const READ = ['1', '2', '3', '4', '5', '6'];

test('a function that changes nothing returns the same object', () => {
  const [some, rest] = [ticked('1'), allBut('1')];
  expect(tickRow(some, '1', true)).toBe(some);
  expect(tickRow(rest, '1', false)).toBe(rest);
  expect(forgetRows(some, ['2'])).toBe(some);
  expect(forgetRows(rest, ['2'])).toBe(rest);
  expect(leaveOutRow(some, '1')).toBe(some);
  // Ticking the only exception empties the set. This is a real change, so the result is a new
  // object and only its content can be compared.
  expect(tickRow(rest, '1', true)).toEqual(EVERY_MATCHING_ROW);
});

test('Shift selects all rows between this one and the last clicked one, in either direction', () => {
  // The ends are at indexes 4 and 1. They are sorted before slicing, so clicking upwards gives the
  // same rows.
  expect(tickRange(NO_SELECTION, READ, '5', '2', true)).toEqual(ticked('2', '3', '4', '5'));
  expect(tickRange(EVERY_MATCHING_ROW, READ, '1', '2', false)).toEqual(allBut('1', '2'));
  // An anchor that is no longer visible has index -1, so only the pressed row is ticked. Row 9
  // stays selected although it is not among the visible rows.
  expect(tickRange(ticked('9'), READ, 'gone', '2', true)).toEqual(ticked('9', '2'));
  expect(tickRange(NO_SELECTION, READ, null, '2', true)).toEqual(ticked('2'));
});

test('the number of selected rows is only known once the matching rows are counted', () => {
  const rest = allBut('1', '2', '3');
  // With 2 rows and 3 exceptions the difference is -1, which is raised to 0.
  expect([null, 2, 10].map((count) => selectedCount(rest, count))).toEqual([null, 0, 7]);
  expect([null, 3, 4].map((count) => selectionIsEmpty(rest, count))).toEqual([true, true, false]);
  expect(settledSelection(rest, 3)).toBe(NO_SELECTION);
  // An unknown count must not clear the selection, even though selectionIsEmpty is true for it.
  expect([null, 4].map((count) => settledSelection(rest, count))).toEqual([rest, rest]);
  // The limit itself is still allowed.
  expect([5000, 5001].map((count) => selectionIsOverLimit(EVERY_MATCHING_ROW, count))).toEqual([false, true]);
  expect([null, 0, 1].map(canSelectAll)).toEqual([false, false, true]);
});

test('the check box in the header selects every row, or none if all are selected', () => {
  const cases = [NO_SELECTION, ticked('1', '2'), allBut('1'), EVERY_MATCHING_ROW];
  expect(cases.map((selection) => selectAllState(selection, 9))).toEqual(['empty', 'mixed', 'mixed', 'all']);
  expect(cases.map(withAllToggled)).toEqual([
    EVERY_MATCHING_ROW,
    EVERY_MATCHING_ROW,
    EVERY_MATCHING_ROW,
    NO_SELECTION,
  ]);
  // A row that was made later does not belong to the selection.
  expect(rowIsTicked(leaveOutRow(EVERY_MATCHING_ROW, 'born'), 'born')).toBe(false);
});

test('sends the selected rows, or the query for which the rows were counted', () => {
  const asked = {
    view: 'trash',
    filter: { filters: { 1: { contains: '茶' } } },
    search: ' 書 ',
  } as const;
  expect(selectionBody(ticked('1', '2'), asked)).toEqual({ rows: ['1', '2'] });
  expect(selectionBody(allBut('3'), asked)).toEqual({
    matching: true,
    view: 'trash',
    filters: { 1: { contains: '茶' } },
    search: '書',
    except: ['3'],
  });
  // A null filter and a search of only spaces are left out of the body.
  expect(selectionBody(EVERY_MATCHING_ROW, { view: 'rows', filter: null, search: ' ' })).toEqual({
    matching: true,
    view: 'rows',
    except: [],
  });
});
