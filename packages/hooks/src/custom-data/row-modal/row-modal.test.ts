import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { openRowBox, type RowBoxOptions } from '@velmora/test-kit/custom-data/open-row-box';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';

const BOARD = 'board';

async function openTable(required: Record<string, true> = {}) {
  const { site, http } = await openSite();
  const { customData } = site.services;
  const { tableId, fieldIds, rowIds } = customData.makeTable({
    name: '書',
    fields: { 網址: { type: 'url' }, 備註: { type: 'string' }, 定價: { type: 'number' } },
    rows: [{ title: '潮間帶', values: { 備註: '舊' } }],
  });
  const viewId = customData.makeView({
    kind: BOARD,
    tableId,
    name: '書',
    field_layout: [
      { entry: 'title', width: 'full', hidden: false, ...(required.title && { required: true }) },
      {
        entry: `field:${fieldIds.備註!}`,
        width: 'third',
        hidden: false,
        ...(required.備註 && { required: true }),
      },
    ],
  });
  const rowId = rowIds[0]!;
  const stored = (id = rowId) => {
    const { title, values } = site.tables.customRows.get(id)!;
    return {
      title,
      ...Object.fromEntries(
        Object.entries(fieldIds).flatMap(([name, field]) =>
          values[field] ? [[name, values[field][0]]] : [],
        ),
      ),
    };
  };
  const field = (name: string) => fieldIds[name]!;
  const open = (options: Partial<RowBoxOptions> = {}) =>
    openRowBox({ http, tableId, viewId, rowId, ...options });
  return { site, http, tableId, rowId, field, stored, open };
}

test('a new row is made once for all that is typed, when the site answers late too', async () => {
  const { site, open, field, stored } = await openTable();
  const created = site.hold(rowEndpoints.create);
  const { modal, page, timers, hint } = await open({ rowId: undefined });
  modal.saves.title.type('燈塔');
  modal.fields.change(field('備註'), '第一');
  const upload = modal.birth.withRow((id) => id);
  await timers.pass(800);
  await created.arrived();
  modal.fields.change(field('備註'), '第二');
  expect(hint()).toBe('saving');
  created.release();

  const id = await upload;
  await expect.poll(hint).toBe('saved');
  expect(stored(id)).toEqual({ title: '燈塔', 備註: '第二' });
  expect(site.askedFor(rowEndpoints.create)).toHaveLength(1);
  expect(page.row.id).toBe(id);
});

test('a row goes to the trash with what was typed last, or stays', async () => {
  const { site, open, field, stored } = await openTable();
  const { modal, page } = await open();
  modal.fields.change(field('備註'), '剛打的字');
  expect(await modal.sendEditsBefore('丟到垃圾桶')).toBe(true);
  expect(stored()).toMatchObject({ 備註: '剛打的字' });

  site.disturb({ path: rowEndpoints.saveValues.path, answer: { status: 503 } });
  modal.fields.change(field('備註'), '斷線時打的字');
  expect(await modal.sendEditsBefore('丟到垃圾桶')).toBe(false);
  expect(page.warnings).toEqual(['剛才的修改還沒存起來，所以沒有丟到垃圾桶。請確認連線之後再試一次。']);
});
