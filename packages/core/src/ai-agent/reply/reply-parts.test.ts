/*
 * Follows the parts of a reply from the stream to the screen. The builders are chained, each
 * taking the list that the one before returned, as happens when events arrive. Further tests read
 * parts back from saved metadata and decide from the last part whether the processing line is
 * needed.
 */
import { expect, test } from 'vitest';
import { AI_REPLYING_LABEL, aiProcessingLineOf } from './processing-line';
import { withThinking, withToolCall, withToolResult, withToolsAsked, withWords } from './reply-part-builders';
import { type ReplyPart, replyPartsOf } from './reply-parts';

/**
 * It has no position, so `withToolCall` numbers the calls 1, 2, 3 in the order they are added.
 */
const call = (name: string, subject: string | null = null) => ({ name, label: null, subject });

test('text is added to the last text part until another part follows, and unchanged parts stay the same objects', () => {
  const before = withToolCall(withWords(withWords([], '早'), '安'), call('ls'));
  const after = withWords(before, '好');

  expect(after).toMatchObject([
    { text: '早安' },
    { name: 'ls', position: 1, status: 'running' },
    { text: '好' },
  ]);
  // `toBe` compares identity: an equal copy would fail, because the screen would redraw it.
  expect(after[0]).toBe(before[0]);
  expect(before).toHaveLength(2);
});

test('thinking is collected in one part until it ends, and a new start ends the part before it', () => {
  const steps = (parts: ReplyPart[], ...all: [string, string?][]) =>
    all.reduce((held, [phase, words]) => withThinking(held, phase, words), parts);

  // The empty delta and the unknown phase change nothing. The delta after the end still joins the
  // last thinking part, but does not make it live again.
  expect(steps([], ['start'], ['delta', 'a'], ['delta', ''], ['odd', 'x'], ['end'], ['delta', 'b'])).toEqual([
    { type: 'thinking', text: 'ab', live: false },
  ]);
  // Neither the tool call nor the delta "b" ends the first thinking part. The later start ends
  // both at once.
  expect(steps(withToolCall(steps([], ['delta', 'a']), call('ls')), ['delta', 'b'], ['start'])).toMatchObject(
    [{ text: 'a', live: false }, { name: 'ls' }, { text: 'b', live: false }, { text: '', live: true }],
  );
});

test('a result completes the call at its position, or becomes a part of its own if there is no such call', () => {
  const calls = withToolCall(withToolCall([], call('ls')), call('read', 'a.txt'));
  // The subject differs from that of the call, to show that the call at position 2 keeps its own
  // "a.txt".
  const result = { ...call('read', 'other'), position: 2, status: 'done' } as const;
  const settled = withToolResult(calls, { ...result, result: 'text' });

  expect(settled).toMatchObject([
    { status: 'running' },
    { status: 'done', subject: 'a.txt', result: 'text' },
  ]);
  // A result that is left out keeps the earlier text, while null replaces it.
  expect(withToolResult(settled, result)[1]).toMatchObject({ result: 'text' });
  expect(withToolResult(settled, { ...result, result: null })[1]).toMatchObject({ result: null });
  expect(withToolResult([], result)).toEqual([{ type: 'tool', ...result }]);
  // Only the new call at position 3 is both running and named. The `read` at position 2 is done,
  // and `ls` is running but not named.
  expect(withToolsAsked(withToolCall(settled, call('read')), ['read'])).toMatchObject([
    { status: 'running' },
    { status: 'done' },
    { status: 'asked', position: 3 },
  ]);
});

test('a saved reply shows the stored parts that this build knows', () => {
  const tool = { type: 'tool', position: 1, name: 'ls', status: 'done' };
  // An unknown word becomes the status "unknown", but a null status drops the part, as does
  // position 0 because numbering starts at 1. `result` and `live` are not taken over from storage.
  const parts = [
    { type: 'text', text: '' },
    { type: 'chart' },
    null,
    { ...tool, status: 'a word of the site' },
    { ...tool, status: null },
    { ...tool, position: 0 },
    { ...tool, result: 'not stored' },
    { type: 'thinking', text: 'hm', live: true },
  ];

  // This list comes first in the metadata, but none of its entries has the shape of a part, so the
  // search goes on to the next key.
  const mentions = [{ kind: 'member', id: 'lin', name: '林' }];
  expect(replyPartsOf({ metadata: { mentions, a_key_of_the_site: parts } })).toEqual([
    { type: 'text', text: '' },
    { ...tool, status: 'unknown', label: null, subject: null },
    { ...tool, label: null, subject: null },
    { type: 'thinking', text: 'hm' },
  ]);
  expect(replyPartsOf({ replyParts: null, metadata: { model: 'quick' } })).toBeNull();
});

test('the processing line is shown only while nothing else shows that the reply runs', () => {
  const running = withToolCall([], call('ls'));
  // The last message has no parts, so the line is judged by the one before it.
  const lineOf = (replyParts: ReplyPart[], more = {}) =>
    aiProcessingLineOf({
      workStatusShown: false,
      aiProcessing: true,
      messages: [{ replyParts }, {}],
      ...more,
    });

  // Only the last part counts. The text after the tool hides its spinner from the check, although
  // the tool is still running.
  expect(lineOf(withWords(running, '好'))).toBe(AI_REPLYING_LABEL);
  expect(lineOf(running)).toBeNull();
  expect(lineOf(withThinking([], 'start'))).toBeNull();
  expect(lineOf([], { workStatusShown: true })).toBeNull();
  expect(lineOf([], { aiProcessing: false })).toBeNull();
});
