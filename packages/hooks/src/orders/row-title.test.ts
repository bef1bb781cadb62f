import { openRowBox } from '@velmora/test-kit/custom-data/open-row-box';
import { findBrokenOrder } from '@velmora/test-kit/site/every-order';
import { expect, test } from 'vitest';

// On a slow line, a title is typed, changed and typed again.
test('a row has the title that was typed last in its dialog', async () => {
  const found = await findBrokenOrder({
    failedOnce: ['甲, pause, 乙, pause, 甲, answer, answer, 乙'],
    upTo: 5,
    random: 200,
    async open({ site, http, timers }) {
      const { tableId, rowIds } = site.services.customData.makeTable({
        name: '書籍',
        rows: [{ title: '書' }],
      });
      const { title } = (await openRowBox({ http, tableId, rowId: rowIds[0]!, timers })).modal.saves;
      let last = '書';
      const type = (words: string) => () => {
        if (last === words) return false;
        title.type((last = words));
      };
      return {
        steps: { 甲: type('甲'), 乙: type('乙') },
        fault() {
          const stored = site.tables.customRows.get(rowIds[0]!)!.title;
          const shown = title.store.getState().draft;
          return stored === last && shown === last ? null : { last, stored, shown };
        },
      };
    },
  });
  expect(found).toMatchObject({ order: null, fault: null });
});
