/*
 * Checks how synced rows and the overlay of sent or streaming messages become one list. Each case
 * gives the rows, the overlay, the hidden ids and the ids expected on screen, in order. The
 * messages belong to conversation `A` unless a case says otherwise.
 */
import { messageWith } from '@velmora/test-kit/chat-records';
import { expect, test } from 'vitest';
import type { Message } from '../message';
import { messagesOnScreen } from './streaming-merge';

const pics = [{ id: 1, name: 'a.png', url: '/a', mime_type: 'image/png', size: 1 }];
const m = (id: string, fields: Partial<Message> = {}) => messageWith({ id, conversation_id: 'A', ...fields });
/**
 * Its row has the id `row`, so the cases can tell by the id on screen whether the overlay message
 * or the row is shown.
 */
const sent = m('sent', { realId: 'row', pics });

test.each<[string, Message[], Message[], string[], string[]]>([
  ['the overlay is shown after all rows', [m('1')], [sent, m('no real id')], [], ['1', 'sent', 'no real id']],
  [
    'an overlay message stands in the place of its row until that has its pictures',
    [m('1'), m('row'), m('2')],
    [sent, m('its answer', { follows: ['row'] }), m('3')],
    [],
    ['1', 'sent', 'its answer', '2', '3'],
  ],
  [
    'a row with its pictures replaces its overlay message',
    [m('row', { pics }), m('2')],
    [sent],
    [],
    ['row', '2'],
  ],
  [
    'a row replaces an overlay message without pictures at once',
    [m('row')],
    [m('sent', { realId: 'row' })],
    [],
    ['row'],
  ],
  [
    'a failed reply stays under its question',
    [m('question'), m('2')],
    [m('failed', { follows: ['question'] }), m('of an unsaved one', { follows: ['unsaved'] })],
    [],
    ['question', 'failed', '2', 'of an unsaved one'],
  ],
  ['a hidden row is left out', [m('1'), m('2')], [], ['1'], ['2']],
  [
    'the overlay of another conversation is not shown',
    [m('1')],
    [m('b', { conversation_id: 'B' })],
    [],
    ['1'],
  ],
])('%s', (_, rows, overlay, hidden, shown) => {
  // Comparing ids in order also catches a message that is shown twice or in the wrong place.
  expect(messagesOnScreen(rows, overlay, 'A', hidden).map(({ id }) => id)).toEqual(shown);
});

test('a new conversation shows only the messages that were sent from it', () => {
  const first = m('first', { conversation_id: '__draft__' });
  // With no open conversation, the rows and the hidden ids are both ignored, so `first` is shown
  // although it is listed as hidden. `sent` belongs to `A` and is left out.
  expect(messagesOnScreen([m('1')], [sent, first], null, ['first'])).toEqual([first]);
});
