/*
 * Checks which of three sources the output pane takes its items from, and when these may be
 * pinned. `show` puts the overrides of a case over one complete set of arguments, so each case
 * names only what differs. The two fixtures hold different items and passes, so the result reveals
 * which source was used.
 */
import { expect, it } from 'vitest';
import { NO_ITEMS } from '../run/run-files';
import { shownOutputPane, WORKING_IN_THE_BACKGROUND, type WindowRun } from './pane-items';
import type { PaneTurns } from './pane-turns';

const ran: PaneTurns = {
  itemLists: [['以前']],
  files: [[{}]],
  note: '',
  loading: false,
  truncated: false,
  choices: [],
  picked: '1',
};
const run: WindowRun = {
  hasRun: true,
  waiting: false,
  outputItemLists: [[], ['剛剛']],
  outputFiles: [],
  truncated: false,
  itemsRead: 'read',
  turns: [{}, {}],
  picked: '2',
};
const show = (parts: Partial<Parameters<typeof shownOutputPane>[0]>) =>
  shownOutputPane({ pinned: null, pinIsCut: false, ran, run, outputCount: 2, ...parts });

it('shows pinned data first, then the run of the single node, then the last complete run', () => {
  const pinned = [[{ a: 1 }]];
  expect(show({ pinned, run: { ...run, waiting: true } })).toMatchObject({
    itemLists: [[{ a: 1 }], []],
    note: WORKING_IN_THE_BACKGROUND,
    choices: [],
  });
  // Waiting hides the items of earlier runs, so there is nothing to pin, but typing stays
  // possible.
  expect(show({ run: { ...run, waiting: true } })).toMatchObject({
    itemLists: [[], []],
    canLinkTurns: false,
    canPin: false,
    canType: true,
  });
  expect(show({})).toMatchObject({
    itemLists: [[], ['剛剛']],
    picked: '2',
    canLinkTurns: false,
    canPin: true,
  });
  // `ran` has a list for one output only, and the second is filled up because `outputCount` is 2.
  expect(show({ run: { ...run, hasRun: false } })).toMatchObject({
    itemLists: [['以前'], []],
    files: [[{}], []],
    canLinkTurns: true,
  });
});

it('data can only be pinned after it was read', () => {
  const unread = { ...ran, ...NO_ITEMS };
  const idle = { ...run, hasRun: false };
  expect(show({ ran: { ...unread, loading: true }, run: idle }).canPin).toBe(false);
  expect(show({ ran: { ...unread, note: '讀不到這個節點的資料。' }, run: idle }).canPin).toBe(false);
  // The items are present, but they may be only the first of more.
  expect(show({ ran: { ...ran, mayBeTruncated: true }, run: idle }).canPin).toBe(false);
  expect(show({ run: { ...run, itemsRead: 'reading' } })).toMatchObject({ loading: true, canPin: false });
  // The items of the previous pass must not be shown as those of this one.
  expect(show({ run: { ...run, itemsRead: 'failed' } })).toMatchObject({
    itemLists: [[], []],
    note: '讀不到這個節點的資料。',
    canPin: false,
  });
});
