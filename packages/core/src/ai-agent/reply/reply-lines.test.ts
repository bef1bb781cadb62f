/*
 * Checks three pure helpers for showing a reply: the grouping of its parts, the title of its
 * thinking and the reading of memory changes.
 */
import { expect, it } from 'vitest';
import { memoryChangesOf } from './memory-changes';
import { groupedReplyParts } from './reply-part-groups';
import type { ReplyPart } from './reply-parts';
import { thinkingTitleOf } from './thinking';

const PARTS: Record<string, ReplyPart> = {
  w: { type: 'text', text: '好' },
  t: { type: 'thinking', text: '想' },
  c: { type: 'tool', position: 1, name: 'read', label: null, subject: null, status: 'done' },
};

// A bare number is the index of a single part, and `5:4calls:open` is a group that starts at index
// 5. In `tctcw` the run of four exceeds the limit of three and holds two tools. It stays closed
// because the text at index 4 follows it.
it.each([
  ['ccc', true, '0 1 2'],
  ['ccwcc', true, '0 1 2 3 4'],
  ['tctcw', true, '0:2calls 4'],
  ['ttttwcccc', true, '0:0calls 4 5:4calls:open'],
  ['wcccc', false, '0 1:4calls'],
])('groups the parts %s (streaming: %s)', (letters, streaming, drawn) => {
  const items = groupedReplyParts(
    Array.from(letters, (letter) => PARTS[letter]!),
    streaming,
  );
  expect(
    items
      .map((item) =>
        item.kind === 'part'
          ? item.index
          : `${item.index}:${item.toolCount}calls${item.openAtFirst ? ':open' : ''}`,
      )
      .join(' '),
  ).toBe(drawn);
});

// The emoji takes two UTF-16 units, so the third text has 41. A cut at 40 would split the emoji,
// so it is left out whole.
it.each([
  ['第一行\n## **讀 file_name**\n  \n', '讀 file_name'],
  ['字'.repeat(41), `${'字'.repeat(40)}...`],
  [`${'字'.repeat(39)}😀`, `${'字'.repeat(39)}...`],
  [' \n ', ''],
])('the title of the thinking %j', (text, title) => expect(thinkingTitleOf(text)).toBe(title));

it('leaves out memory changes of another shape', () => {
  const change = { kind: 'added', number: 1, text: '住在台中' };
  const memory_changes = [null, { ...change, kind: 'moved' }, { ...change, number: 1.5 }, change];
  expect(memoryChangesOf({ metadata: { memory_changes } })).toEqual([change]);
});
