/*
 * Tests archiving, trashing and pinning single cards on an opened board, against a test site whose
 * requests can be held, delayed, refused or cut. The tests look at the titles or pins while a
 * request is still open and again after it has ended, so they cover both the immediate display and
 * the final state.
 */
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { openBoard } from '@velmora/test-kit/custom-data/open-board';
import { expect, test } from 'vitest';

test('a card is removed at once, also while the site cannot be reached, and is put back if the site refuses', async () => {
  // The row listed last is shown at the top, so the titles are given here in reverse.
  const { stores, site, titles, cardTitled, warnings } = await openBoard({
    rows: ['戊', '丁', '丙', '乙', '甲'].map((title) => ({ title })),
  });
  const { archive, trash } = stores.cards.actions;
  expect(titles()).toEqual(['甲', '乙', '丙', '丁', '戊']);

  const held = site.hold(rowEndpoints.archive);
  const archived = archive(cardTitled('乙'));
  // The request is still held, so the card has left the screen before the site has answered.
  expect(titles()).toEqual(['甲', '丙', '丁', '戊']);
  await held.arrived();
  held.release();
  await archived;

  // `++tries > 0` is true from the first call on, so it only serves to count. More than 20 tries
  // for two cards show that the requests are repeated while the cards stay removed.
  let tries = 0;
  const bringBack = site.disturb({ picks: () => ++tries > 0, cut: true });
  const both = [trash(cardTitled('丁')), trash(cardTitled('戊'))];
  await expect.poll(() => tries).toBeGreaterThan(20);
  expect(titles()).toEqual(['甲', '丙']);
  bringBack();
  await Promise.all(both);
  expect([titles(), warnings]).toEqual([['甲', '丙'], []]);

  const stop = site.disturb({ path: rowEndpoints.trash.path, answer: { status: 403 } });
  await trash(cardTitled('丙'));
  expect([titles(), warnings.at(-1)]).toEqual([['甲', '丙'], '你沒有權限這麼做。']);
  stop();

  // If only the response was lost, the action has not failed.
  const said = warnings.length;
  site.disturb({ method: 'POST', path: '/custom-data/api/rows*', loseResponse: true, times: 3 });
  await stores.cards.actions.togglePin(cardTitled('甲'));
  expect(cardTitled('甲').pinned_at).not.toBeNull();
  await trash(cardTitled('丙'));
  await archive(cardTitled('甲'));
  // The warning about the refusal above is still in the list, so the count is compared with `said`
  // and not with zero.
  expect([titles(), warnings.length]).toEqual([[], said]);
});

test('a read that was already running does not restore a card that was removed meanwhile', async () => {
  const { stores, site, titles, cardTitled } = await openBoard({ rows: [{ title: '乙' }, { title: '甲' }] });
  const seen: string[] = [];
  // Held at the response, this read carries the list from before the archiving, with 甲 still in
  // it.
  const stale = site.hold(rowsListEndpoints.rows, { at: 'response' });
  const reread = stores.cards.rereadLoaded();
  await stale.arrived();
  // Records the states in between too, so a card that reappears for just a moment is noticed.
  stores.cards.store.subscribe(() => seen.push(titles().join(' ')));
  await stores.cards.actions.archive(cardTitled('甲'));
  stale.release();
  expect(await reread).toBe('overtaken');
  // The three reads are the one at opening, the held one and the one that replaces it.
  await expect.poll(() => site.askedFor(rowsListEndpoints.rows).length).toBe(3);
  expect([titles(), seen.filter((words) => words.includes('甲'))]).toEqual([['乙'], []]);
});

test('a pin is shown at once, is reverted after a refusal, and moves a card from further below to the top', async () => {
  const { stores, site, rowIds, list, titles, cardTitled, warnings } = await openBoard({ rows: 102 });
  const { actions } = stores.cards;
  const pinOf = (title: string) => cardTitled(title).pinned_at;
  // The first row created lies below the loaded cards, while `last` is the lowest loaded one.
  const [below, last] = [rowIds[0]!, titles().at(-1)!];

  const stop = site.disturb({ path: rowEndpoints.pin.path, answer: { status: 403 } });
  const refused = actions.togglePin(cardTitled(last));
  expect(pinOf(last)).not.toBeNull();
  await refused;
  expect([pinOf(last), warnings]).toEqual([null, ['你沒有權限這麼做。']]);
  stop();

  // The last press counts, even if the response to the first is late.
  site.disturb({ path: rowEndpoints.pin.path, lateMs: 30, times: 1 });
  const card = cardTitled(last);
  // The three calls get the same `card`, whose pin is null. Each starts from the shown pin
  // instead, so they pin, unpin and pin again, and the card ends pinned.
  await Promise.all([actions.togglePin(card), actions.togglePin(card), actions.togglePin(card)]);
  const { pinnedAt } = site.tables.customRows.get(card.id)!;
  await expect.poll(() => [titles()[0], pinOf(last)]).toEqual([last, pinnedAt]);

  // The row was opened by a link and is not in the list yet.
  expect(list().rows.some(({ id }) => id === below)).toBe(false);
  await stores.rowBox.openLinked(below, null);
  await stores.rowBox.togglePin();
  // Pinned cards come first, so the card now belongs to the loaded part of the list.
  await expect.poll(() => list().rows.some(({ id }) => id === below)).toBe(true);
});

test('a card goes to the top of the pinned ones at once, also while the list is being read and the person works in it', async () => {
  const { stores, site, titles, cardTitled } = await openBoard({
    rows: ['丙', '乙', '甲'].map((title) => ({ title })),
  });
  const { togglePin } = stores.cards.actions;
  await togglePin(cardTitled('乙'));
  expect(titles()).toEqual(['乙', '甲', '丙']);

  const held = site.hold(rowsListEndpoints.rows, { at: 'response' });
  const reread = stores.cards.rereadLoaded();
  await held.arrived();
  // What the person works in keeps its order when it is read again.
  stores.inUse.props.onPointerDownCapture();
  await togglePin(cardTitled('丙'));
  // The newer pin goes above the older one although the reread has not been answered.
  expect(titles()).toEqual(['丙', '乙', '甲']);
  held.release();
  await reread;
});
