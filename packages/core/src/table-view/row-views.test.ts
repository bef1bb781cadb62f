/*
 * Checks which view a row opens in and which views accept a new row. The helpers parse small
 * objects through the real shapes, so settings that a case leaves out get the defaults of those
 * shapes. Expectations with `toBe` compare identity, so the functions have to return the view
 * object they were given, not a copy.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { customTableShape, type CustomTable } from '../custom-table/table/custom-table';
import { newRowBlockedBy, pickedNewRowView, tablesOfferedBy, viewsTakingNewRows } from './new-row-views';
import { tableViewShapes, type BoardView } from './table-view';
import { firstViewOfRow, viewOfLinkedRow, viewOfMovedRow } from './view-of-row';

const viewOf = (id: string, custom_table_id: string, settings: object = {}): BoardView =>
  v.parse(tableViewShapes.board, { id, name: id, custom_table_id, ...settings });
const tableOf = (id: string, settings: object = {}): CustomTable =>
  v.parse(customTableShape, {
    id,
    name: id,
    fields: [{ id: 1, type: 'string', name: '編號' }],
    can_create_row: true,
    ...settings,
  });

test('a row opens in the view from its link, or in the first view of the sidebar', () => {
  const project = { id: 'p', name: '書店' };
  const mine = viewOf('mine', 't', { is_mine: true });
  const inProject = viewOf('project', 't', { project, reader_is_member: true });
  const views = [mine, viewOf('other', 'u'), inProject];

  // `mine` comes first in the array and shows the same table, so the order of the array does not
  // decide.
  expect(firstViewOfRow('t', views, [project])).toBe(inProject);
  expect(firstViewOfRow('gone', views, [project])).toBeNull();
  expect(viewOfLinkedRow('t', 'mine', views, [project])).toBe(mine);
  // The link names a view of table `u`, so it is ignored for a row of `t`.
  expect(viewOfLinkedRow('t', 'other', views, [project])).toBe(inProject);
  expect(viewOfMovedRow(mine, 't', views, [project])).toBe(mine);
  expect(viewOfMovedRow(mine, 'u', views, [project])?.id).toBe('other');
});

test('a view with a required field that the person may not fill in takes no new row, and the field is named', () => {
  const required = { field_layout: [{ entry: 'field:1', required: true }] };
  // `locked` grants only `view` for the required field, while `unseen` has no word for it at all
  // and still takes rows.
  const locked = viewOf('locked', 't', { ...required, field_words: { title: 'edit', 'field:1': 'view' } });
  const unseen = viewOf('unseen', 't', { ...required, field_words: { title: 'edit' } });
  const closed = viewOf('closed', 'u');
  const tables = [tableOf('t'), tableOf('u', { can_create_row: false })];

  expect(viewsTakingNewRows([locked, unseen, closed], tables)).toEqual([unseen]);
  expect(newRowBlockedBy([locked, closed], tables)).toContain('「編號」');
  // No field is named while one view still takes rows, when the table itself refuses them, or
  // without views.
  expect([
    newRowBlockedBy([locked, unseen], tables),
    newRowBlockedBy([closed], tables),
    newRowBlockedBy([], tables),
  ]).toEqual([null, null, null]);
  expect(tablesOfferedBy([unseen], tables)).toEqual([tables[0]]);
  expect(pickedNewRowView([unseen], ['unseen'])).toBe(unseen);
  // Exactly one picked view that takes rows is needed.
  expect([['locked'], [], ['unseen', 'locked']].map((ids) => pickedNewRowView([unseen], ids))).toEqual([
    null,
    null,
    null,
  ]);
});
