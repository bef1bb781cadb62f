/*
 * Tests the small rules behind the conversation screen with plain data and no rendering: mentions,
 * date and sender lines, marked search matches and the place of the reaction picker. The mention
 * tests share one group, whose members are chosen so that names overlap, are empty or match only
 * in scattered letters. The other tests build their own input.
 */
import {
  sampleConversation,
  sampleMessage,
  sampleParticipant,
  sentBy,
} from '@velmora/test-kit/conversation/sample-messages';
import { describe, expect, it } from 'vitest';
import { bestRunOf } from '../../value/items-matching';
import { reactionPickerPlace } from '../reactions/reaction-picker-place';
import { mentionCandidates, mentionsToSend } from './mention-candidates';
import { showsDateAt, showsSenderAt } from './message-runs';
import { searchWordParts } from './search-word-parts';

describe('mentions', () => {
  const group = sampleConversation({
    is_group: true,
    participants: [
      sampleParticipant('w1', '日報', 'a-type-of-the-site'),
      sampleParticipant('lin'),
      sampleParticipant('u1', 'Aaron Linn'),
      sampleParticipant('u2', 'Ann'),
      sampleParticipant('u3', 'Anna'),
      sampleParticipant('u4', ''),
    ],
  });
  const idsOf = (mentions: { id: string }[]) => mentions.map(({ id }) => id);

  it('offers the other people who have a name, then the workflows, and only in a group', () => {
    // `lin` is left out as the person themselves and `u4` for the empty name. `w1` comes last
    // although it is the first participant.
    expect(idsOf(mentionCandidates(group, 'lin'))).toEqual(['u1', 'u2', 'u3', 'w1']);
    expect(mentionCandidates(sampleConversation(), 'lin')).toEqual([]);
  });

  it('puts names that contain the typed text as a whole first', () => {
    expect(idsOf(mentionCandidates(group, 'lin', 'ANN'))).toEqual(['u2', 'u3', 'u1']);
    // The whole run in `a-abc` must win over starting at the first `a`. Two separate single
    // letters score 1 each, and letters in the wrong order give null.
    expect([
      bestRunOf('a-abc', 'abc', 0, 0, []),
      bestRunOf('a-b', 'ab', 0, 0, []),
      bestRunOf('ba', 'ab', 0, 0, []),
    ]).toEqual([11, 2, null]);
  });

  it('finds text in a name that repeats one character, which can be done in millions of ways', () => {
    // There are 225,792,840 ways to choose 12 of 32 places, so trying each one would not finish in
    // reasonable time. The expected score is 8178.
    expect(bestRunOf('哈'.repeat(32), '哈'.repeat(12), 0, 0, [])).toBe(2 ** 13 - 14);
  });

  it('sends the mentions that are still in the text', () => {
    expect(
      idsOf(mentionsToSend('@Anna 請@日報寄到 sales@Ann.example', mentionCandidates(group, 'lin'))),
    ).toEqual(['u3', 'w1']);
  });
});

it('a new day starts by Taipei time, and the sender is shown again after a change of sender, day or a long pause', () => {
  // 16:00 UTC is midnight in Taipei, so `b` is at 23:59 and `c` at 00:01 the next day. The thread
  // reply has another sender and a later day, which would give `b` both lines if it were not
  // skipped.
  const messages = [
    sampleMessage('a', { created_at: '2026-09-30T15:50:00Z' }),
    sampleMessage('thread reply', { ...sentBy('lin'), parent_id: 'a', created_at: '2026-10-05T00:00:00Z' }),
    sampleMessage('b', { created_at: '2026-09-30T15:59:00Z' }),
    sampleMessage('c', { created_at: '2026-09-30T16:01:00Z' }),
    sampleMessage('d', { ...sentBy('lin'), created_at: '2026-09-30T16:02:00Z' }),
    sampleMessage('e', { ...sentBy('lin'), created_at: '2026-09-30T18:00:00Z' }),
  ];
  const places = [0, 2, 3, 4, 5];
  expect(places.filter((index) => showsDateAt(messages, index))).toEqual([0, 3]);
  // `b` comes 9 minutes after `a`, below the 15 minute pause. `c` has a new day, `d` a new sender,
  // and `e` a pause of almost two hours.
  expect(places.filter((index) => showsSenderAt(messages, index))).toEqual([0, 3, 4, 5]);
});

// `Banana` splits into `B`, `an`, an empty piece, `an` and `a`. Matches are the odd pieces, so the
// empty one may be dropped only after marking. The space in `a ` is part of the search, and a
// search of only spaces marks nothing.
it.each([
  ['Banana', 'AN', 'B|[an]|[an]|a'],
  ['axb a.b', 'a.b', 'axb |[a.b]'],
  ['ab a', 'a ', 'ab a'],
  ['a b', ' ', 'a b'],
])('marks the matches in %j for the search %j', (text, words, marked) => {
  expect(
    searchWordParts(text, words)
      .map((part) => (part.isMatch ? `[${part.text}]` : part.text))
      .join('|'),
  ).toBe(marked);
});

it('keeps the reaction picker inside the window', () => {
  const viewport = { width: 1000, height: 800 };
  expect(reactionPickerPlace({ bottom: 100, left: 2 }, viewport)).toEqual({ top: 105, left: 16 });
  // Near the bottom right corner the picker moves left from 990 to 664, and its top lies above the
  // anchor's bottom.
  expect(reactionPickerPlace({ bottom: 790, left: 990 }, viewport)).toEqual({ top: 436, left: 664 });
});
