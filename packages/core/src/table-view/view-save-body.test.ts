import { expect, test } from 'vitest';
import type { ViewBody } from './view-endpoints';
import {
  viewBasicPiece,
  viewMakeBody,
  viewSaveCall,
  writeTablePart,
  type ViewBasics,
} from './view-save-body';

test('no request is sent if nothing was changed, but a new view is always created', () => {
  expect(viewSaveCall({}, {})).toBe('nothing');
  expect(viewSaveCall({}, { shared_as_template: false })).toBe('save');
  expect(viewSaveCall(null, {})).toBe('make');
  expect(viewMakeBody({}, { id: 't' }, 'k')).toEqual({ custom_table_id: 't', name: '', client_key: 'k' });
  expect(viewMakeBody({ name: '會議' }, { id: 't' }, 'k')).toMatchObject({ name: '會議' });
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
  expect(sent({ name: ' 會議　' })).toEqual({});
  expect(sent({ name: ' 週會 ', picksChanged: true })).toEqual({ ...picksPiece, name: '週會' });
  expect(sent({ savedName: null })).toEqual({ name: '會議' });
  expect(sent({ editable: false, name: '週會', picksChanged: true })).toEqual({});
});

test('the changes of the table from different tabs are combined, and later ones have priority', () => {
  const body: ViewBody = {};
  writeTablePart(body, { fields: [1], name: '舊' });
  writeTablePart(body, { name: '新' });
  expect(body).toEqual({ table: { fields: [1], name: '新' } });
});
