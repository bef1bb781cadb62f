/*
 * Tests the rules of the MCP server form without a network. One server is parsed with the schema
 * of the real endpoint and turned into form values, and the tests vary copies of these. They cover
 * which values may be saved, what counts as a change, and how the panel treats no row, a new row
 * and a saved row.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import {
  isSubjectReadonly,
  mayDeleteSubject,
  permissionReadFailure,
  rowSubject,
  subjectPermissionSource,
  waitsForPermissionRead,
} from '../lists/row-subject';
import { isUnsaved } from '../../../form/draft-shape';
import {
  mcpServerBoxesOf,
  mcpServerDraftShape,
  mcpServerFieldsOf,
  mcpServerFieldsValid,
  type McpServerBoxes,
} from './mcp-server-boxes';
import { mcpServerEndpoints } from './mcp-server-requests';

/**
 * `can_edit` and `permissions` are left out on purpose of the expectations below: the server is
 * read-only and has no address for its Grant List.
 */
const server = v.parse(mcpServerEndpoints.create.answer, {
  id: 's',
  name: '倉庫',
  url: 'https://a.test',
  headers: { A: '1', B: '2' },
  can_delete: true,
});
const boxes = mcpServerBoxesOf(server);

test('a save needs a name, an address and a timeout of 1 to 120 whole seconds', () => {
  const passes = (timeout: string) => mcpServerFieldsValid({ ...boxes, timeout });
  // The box holds text that Number converts: ' 45 ' becomes 45, '' becomes 0 and falls below the
  // minimum, and 'abc' becomes NaN, which is no integer.
  expect(['1', '120', ' 45 ', '0', '121', '30.5', '', 'abc'].filter(passes)).toEqual(['1', '120', ' 45 ']);
  expect(
    [{ ...boxes, name: ' ' }, { ...boxes, url: ' ' }, mcpServerBoxesOf(null)].some(mcpServerFieldsValid),
  ).toBe(false);
});

test('a blank token box keeps the stored token, and a typed one is a change', () => {
  expect([' ', ' t '].map((token) => mcpServerFieldsOf({ ...boxes, token }).token)).toEqual([null, 't']);
  const savedShape = mcpServerDraftShape(boxes);
  const changes = (patch: Partial<McpServerBoxes>) =>
    isUnsaved({ readonly: false, savedShape, shape: mcpServerDraftShape({ ...boxes, ...patch }) });
  // The same headers in another order are no change, so the draft's shape must not depend on the
  // order of keys.
  expect([changes({ token: 't' }), changes({ headers: { B: '2', A: '1' } })]).toEqual([true, false]);
  // The form needs its own copy of the headers, or editing them would also alter the server that
  // was read.
  expect(boxes.headers).not.toBe(server.headers);
});

test('the Grant List of a new server is read at once, and that of a saved one only when its pane is opened', () => {
  // The third subject has both a row and `creating`, which shows that the row wins.
  const subjects = [rowSubject(null), rowSubject(null, true, '/new'), rowSubject(server, true, '/new')];
  expect(subjects.map(isSubjectReadonly)).toEqual([true, false, true]);
  expect(subjects.map(mayDeleteSubject)).toEqual([false, false, true]);
  expect(subjects.map((subject) => subjectPermissionSource(subject, 'basic'))).toMatchObject([
    { key: null, address: null, eager: false },
    { key: 'new', address: '/new', eager: true },
    { key: 's', address: null, eager: false },
  ]);
  expect(subjects.map((subject) => waitsForPermissionRead(subject, null))).toEqual([false, true, false]);
  expect(subjects.map((subject) => permissionReadFailure(subject, 'basic', 'failed') !== '')).toEqual([
    false,
    true,
    false,
  ]);
  // The open permission pane shows the error itself, so it is not repeated beside the button.
  expect(permissionReadFailure(subjects[1]!, 'permission', 'failed')).toBe('');
});
