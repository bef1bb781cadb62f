/*
 * Checks the choice of request and the contents of its body on plain objects, without HTTP.
 */
import { expect, test } from 'vitest';
import { viewBasicPiece, viewMakeBody, viewSaveCall, type ViewBasics } from './view-save-body';

test('no request is sent if nothing was changed, but a new view is always created', () => {
  expect(viewSaveCall({}, {})).toBe('nothing');
  // The number of keys decides, so a value of false still counts as a change.
  expect(viewSaveCall({}, { shared_as_template: false })).toBe('save');
  expect(viewSaveCall(null, {})).toBe('make');
  expect(viewMakeBody({}, { id: 't' })).toEqual({ custom_table_id: 't', name: '' });
  expect(viewMakeBody({ name: '會議' }, { id: 't' })).toMatchObject({ name: '會議' });
});

test('the name and the picks are only sent if they were changed here', () => {
  const picksPiece = { board_title_picks: ['title'] };
  const sent = (basics: Partial<ViewBasics>) =>
    viewBasicPiece({
      editable: true,
      savedName: '會議',
      name: '會議',
      picksChanged: false,
      picksPiece,
      ...basics,
    });
  // `trim` also removes the full-width space at the end, so the result equals the saved name and
  // no key is sent.
  expect(sent({ name: ' 會議　' })).toEqual({});
  expect(sent({ name: ' 週會 ', picksChanged: true })).toEqual({ ...picksPiece, name: '週會' });
  // A trimmed text never equals null, so the name of a new view is sent.
  expect(sent({ savedName: null })).toEqual({ name: '會議' });
  expect(sent({ editable: false, name: '週會', picksChanged: true })).toEqual({});
});
