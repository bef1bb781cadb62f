/*
 * Runs 80 random steps on a board while requests are late, refused or cut off, and then compares
 * the screen with what the site returns. Steps are mostly not awaited, so saves, reads and changes
 * of the grouping overlap. The random numbers come from the seed, which makes the choice of steps
 * repeatable. After all actions have ended, the cards must have the same order, pins and group
 * counts as at the site.
 */
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { readRowBatch, readRowGroups } from '@velmora/core/custom-data/rows-list/rows-list-requests';
import { openBoard } from '@velmora/test-kit/custom-data/open-board';
import { seededNumbers } from '@velmora/test-kit/seeded-numbers';
import { expect, test } from 'vitest';

test.each([
  [1, 'alone'],
  [2, 'alone'],
  [3, 'alone'],
  [4, 'alone'],
  [9, 'alone'],
  [27, 'alone'],
  [5, 'with others'],
  [6, 'with others'],
])(
  'with random actions, refusals and lost responses, each card ends where the site has it (seed %i, %s)',
  async (seed, company) => {
    // The remainder 2 has no entry in the array, so every third card has no value. The 34 cards
    // form groups of 12, 11 and 11.
    const { stores, site, http, viewId, tableId, fieldIds, list, shownGroups, groupBy } = await openBoard({
      rows: Array.from({ length: 34 }, (_, at) => ({
        title: `第 ${at} 張`,
        values: { 狀態: ['未付', '已付'][at % 3] ?? null },
      })),
    });
    const { cards, groupMoves, groups, sort } = stores;
    const { customData } = site.services;
    const random = seededNumbers(seed);
    // Late reads give the actions time to change cards before the answer arrives.
    site.disturb({ method: 'GET', path: '/custom-data/api/rows*', lateMs: 8 });
    const running: Promise<unknown>[] = [];
    const aCard = () => list().rows[random(list().rows.length)];
    // The two empty entries leave about a third of the disturbed requests with a delay only.
    const troubles = [
      {},
      {},
      { answer: { status: 403 } },
      { answer: { status: 500 } },
      { cut: true },
      { loseResponse: true },
    ];
    const trouble = (path: string) => {
      site.disturb({ path, times: 1, lateMs: random(20), ...troubles[random(troubles.length)] });
    };

    const steps = [
      () => {
        const [card, step] = [aCard(), (['archive', 'trash'] as const)[random(2)]!];
        // Two of three picks end here, so that the cards do not leave the board too fast.
        if (!card || random(3)) return;
        trouble(rowEndpoints[step].path);
        running.push(cards.actions[step](card));
      },
      () => {
        const card = aCard();
        if (!card) return;
        trouble(rowEndpoints[card.pinned_at ? 'unpin' : 'pin'].path);
        running.push(cards.actions.togglePin(card));
      },
      () => {
        const [card, held] = [aCard(), groups.store.getState().groups];
        if (!card || held.length === 0) return;
        trouble(rowEndpoints.saveValues.path);
        const moved = groupMoves.move(card.id, held[random(held.length)]!.token);
        // If the groups were left meanwhile, the card takes its new place when the board is read after the save. In the
        // program, the change mark of the table causes that.
        running.push(moved.then(() => (list().isGrouped ? null : cards.rereadLoaded())));
      },
      () => void cards.readNext(),
      () => {
        // The grouping changes in about one of four picks, to the field or to no grouping.
        if (random(4) === 0)
          sort.setGrouping({ ...sort.grouping(), field: random(2) ? String(fieldIds.狀態) : null });
      },
    ];
    const stepsOfOthers = [
      () => running.push(cards.rereadLoaded()),
      () => {
        const card = aCard();
        if (card) customData.edit(card.id, { title: `改過 ${random(100)}` });
      },
      () => void customData.addRow(tableId, { title: '別人的' }),
    ];
    // The three extra steps join the five others in one list, so about three of eight steps are
    // then changes or reads caused by others.
    if (company === 'with others') steps.push(...stepsOfOthers);
    // Odd seeds begin with groups, even seeds with one list.
    if (seed % 2) await groupBy('狀態');
    for (let step = 0; step < 80; step++) {
      steps[random(steps.length)]!();
      // Waiting now and then for an earlier action mixes finished and overlapping ones. While
      // nothing is running, this awaits undefined and goes on.
      if (random(4) === 0) await running[random(running.length)];
    }
    await Promise.all(running);

    // The pin becomes part of the text, so a card with the right place but the wrong pin also
    // fails the comparison.
    const idsOf = (rows: readonly { id: string; pinned_at: string | null }[]) =>
      rows.map(({ id, pinned_at: pinned }) => (pinned ? `${id} pinned` : id));
    const scope = { board_views: [viewId] };
    const atSite = async () => {
      if (!list().isGrouped) return idsOf((await readRowBatch(http, 'rows', scope, { grid: 'board' })).rows);
      const query = { grid: 'board', group_field: String(fieldIds.狀態), group_order: 'asc' } as const;
      // For a group, the full count and the first ten cards are compared, so it does not matter
      // how many more cards were loaded.
      return (await readRowGroups(http, 'rows', scope, query)).groups.map(({ rows, count }) => [
        count,
        idsOf(rows).slice(0, 10),
      ]);
    };
    const onScreen = () =>
      list().isGrouped
        ? shownGroups().map(({ rows, count }) => [count, idsOf(rows).slice(0, 10)])
        : idsOf(list().rows);
    // In the program, the board is read again when the change mark of its table changes. Nothing follows that mark in
    // this test, so the changes of others are read here.
    if (company === 'with others') await expect.poll(cards.rereadLoaded).toBe('answered');
    // The site is asked once, after all actions. The screen is polled, because its last reads may
    // still be under way.
    const expected = await atSite();
    await expect.poll(onScreen).toEqual(expected);
  },
);
