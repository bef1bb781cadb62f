/*
 * Runs sixty random steps on a dataset of 130 rows, mixing reads, searches, grouping, edits, ticks
 * and changes by others, with bulk changes in between. Each bulk change is checked against the
 * selection as it was when the change started. At the end the page is brought to rest, and its
 * list is compared with the rows in the table of the site. The seed decides the steps, although
 * the timing of the delayed answers can still vary.
 */
import { rowIsTicked, selectedCount } from '@velmora/core/dataset/selection/row-selection';
import { openDataset } from '@velmora/test-kit/custom-data/open-dataset';
import { seededNumbers } from '@velmora/test-kit/seeded-numbers';
import { expect, test } from 'vitest';

test.each([1, 2, 3])(
  'with random steps, a bulk change only changes selected rows, and each row is listed once (seed %i)',
  async (seed) => {
    const { stores, site, tableId, fieldIds, list, selection, search } = await openDataset({ rows: 130 });
    const { rows, rowState, sort, cellSaves, bulk } = stores;
    const { customData } = site.services;
    const random = seededNumbers(seed);
    const note = fieldIds.備註!;
    const inTable = () => site.tables.customRows.where({ tableId });
    const anyLoadedRow = () => list().rows[random(list().rows.length)];
    const anyStoredRow = () => inTable()[random(inTable().length)]!;
    // Answers about rows come late, so that steps overlap with reads that are still under way.
    const later = site.disturb({ path: '/custom-data/api/rows*', lateMs: 10 });

    let ended = false;
    const { broadcast } = site.live;
    // The event is noted before it is passed on, and the original function still delivers it to
    // the page.
    site.live.broadcast = (channel, event, data) => {
      ended ||= event === 'bulk-change.finished';
      broadcast(channel, event, data);
    };

    async function changeAll(mark: string) {
      // The selection is taken before the change starts, because later steps and answers may alter
      // it. An unknown count is taken as 0, so then no row may have changed.
      const { selection: ticked, rowCount } = selection();
      const count = selectedCount(ticked, rowCount) ?? 0;
      const settings = { field_id: note, mode: 'replace', value: mark } as const;
      // Reset before the start, since the change may finish before the polling begins.
      ended = false;
      const picked = bulk.picked();
      if (!picked || !(await bulk.sender.start(picked, 'edit_field', settings)).ok) return;
      await expect.poll(() => ended).toBe(true);
      // The mark contains the step number, so rows from an earlier bulk change are not counted
      // again.
      const changedRows = () => inTable().filter(({ values }) => values[note]?.[0] === mark);
      expect(changedRows().length).toBeLessThanOrEqual(count);
      for (const { id } of changedRows()) expect(rowIsTicked(ticked, id)).toBe(true);
    }

    const steps = [
      () => void rows.readNext(),
      () => void rows.rereadLoaded(),
      () => void rows.load(),
      () => void search(['', '1', '第 1'][random(3)]!),
      () => sort.setGrouping({ ...sort.grouping(), field: random(2) ? String(fieldIds.狀態) : null }),
      () => {
        rowState.getState().pick(random(3) ? 'rows' : 'trash');
        void rows.load();
      },
      () => {
        const row = anyLoadedRow();
        if (row) cellSaves.cell(row, note, `自己 ${random(1000)}`);
      },
      () => {
        const row = anyLoadedRow();
        if (row) selection().tick(row.id, true);
      },
      () => selection().toggleAll(),
      () => void customData.addRow(tableId, { title: '別人的' }),
      () => customData.edit(anyStoredRow().id, { values: { 狀態: '已付' } }),
      () => {
        const { id, trashedAt } = anyStoredRow();
        site.tables.customRows.patch(id, { trashedAt: trashedAt ? null : site.time() });
      },
    ];
    for (let step = 0; step < 60; step++) {
      steps[random(steps.length)]!();
      if (random(3) === 0) await stores.lists.reload();
      if (random(8) === 0) await changeAll(`一起改 ${step}`);
    }

    // The delay ends here, so the closing reads are answered at normal speed.
    later();
    await search('');
    await expect.poll(() => cellSaves.unsaved.store.getState().patches.size).toBe(0);
    sort.setGrouping({ ...sort.grouping(), field: null });
    await rows.load();
    while (list().tail === 'more') await rows.readNext();
    const isTrash = rowState.getState().picked === 'trash';
    // The final list shows either the trash or the other rows, depending on the last pick. Ids are
    // compared with duplicates kept, so a row that is listed twice fails the test.
    const expected = inTable().filter(({ trashedAt }) => (trashedAt !== null) === isTrash);
    expect(
      list()
        .rows.map(({ id }) => id)
        .toSorted(),
    ).toEqual(expected.map(({ id }) => id).toSorted());
  },
);
