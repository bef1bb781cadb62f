import * as v from 'valibot';
import { expect, test } from 'vitest';
import { endpoint } from './endpoint';
import { findNew, rememberMade } from './find-new';

test('a lost create is found by what was sent, and one new row proves only one of two creates', () => {
  const create = endpoint({ method: 'POST', path: '/notes', whenLost: 'if-missing', answer: v.unknown() });
  const note = (id: number, text: string) => ({ id, text });
  const rows = [note(1, '好'), note(2, '收到'), note(3, '好'), note(4, '好')];
  const look = () => findNew(create, rows, [1], ({ text }) => text === '好');

  // The response to another create of this page has brought the row 3.
  rememberMade(create, { data: { id: 3 } });
  expect(look()).toEqual(note(4, '好'));
  expect(look()).toBeNull();
  // Rows of other kinds may have the same ids.
  expect(findNew({ ...create, path: '/pages' }, rows, [1, 2], () => true)).toEqual(note(3, '好'));
});
