import { openGridWindow } from '@velmora/test-kit/custom-data/row-window';
import { findBrokenOrder } from '@velmora/test-kit/site/every-order';
import { expect, test } from 'vitest';
// This feature declares the type of the `customData` example data.
import type {} from '../../../../practice-site/src/features/custom-data/feature';

// A row is changed in the cells of the 資料集 and in its dialog, which opens and closes meanwhile.
test.each(['標題', '備註'])('%s holds what was typed last, in a cell or in the dialog', async (column) => {
  const found = await findBrokenOrder({
    upTo: 2,
    random: 150,
    async open({ site, http, timers, rest }) {
      const { rowIds, fieldIds, viewIds } = site.services.customData.makeTable({
        name: '訂單',
        fields: { 備註: { type: 'string' }, 別的: { type: 'string' } },
        views: ['dataset'],
        rows: [{ title: '無', values: { 備註: '無' } }],
      });
      const [rowId, field] = [rowIds[0]!, fieldIds['備註']!];
      const { stores, warnings, modal, stop } = await openGridWindow(http, viewIds.dataset!, timers);
      const isTitle = column === '標題';
      const held = () => stores.rows.store.getState().rows.find(({ id }) => id === rowId)!;
      const shown = () => {
        const { title, field_values: values } = stores.unsaved.shown(held());
        return isTitle ? title : values[field];
      };
      const inDialog = () => {
        const box = modal();
        if (!box) return last;
        if (isTitle) return box.saves.title.store.getState().draft;
        return (
          box.fields.store.getState().pending[field] ??
          stores.rowBox.store.getState().row!.field_values[field]
        );
      };
      let last: unknown = '無';
      const cell = (words: string) => () => {
        if (modal() || shown() === words) return false;
        last = words;
        if (isTitle) stores.cellSaves.title(held(), words);
        else stores.cellSaves.cell(held(), field, words);
      };
      const type = (words: string) => () => {
        const box = modal();
        if (!box || last === words) return false;
        last = words;
        if (isTitle) box.saves.title.type(words);
        else box.fields.change(field, words);
      };
      return {
        steps: {
          cell甲: cell('甲'),
          cell乙: cell('乙'),
          open: () => !modal() && stores.pressRow(held()),
          type甲: type('甲'),
          type丙: type('丙'),
          close: () => modal() !== null && stores.rowBox.close(stores.rowBox.store.getState().openCount),
          read: () => void stores.rows.rereadLoaded(),
          colleague: () => site.services.customData.edit(rowId, { values: { 別的: `${timers.now()}` } }),
        },
        async fault() {
          await rest(3000);
          const row = site.tables.customRows.get(rowId)!;
          const stored = isTitle ? row.title : [row.values[field]].flat()[0];
          const all = { last, stored, shown: shown(), inDialog: inDialog() };
          stop();
          return new Set(Object.values(all)).size === 1 ||
            warnings.length > 0 ||
            stores.errorLine.store.getState().text
            ? null
            : all;
        },
      };
    },
  });
  expect(found).toMatchObject({ order: null, fault: null });
});
