import { readRow } from '@velmora/core/custom-data/row/row-requests';
import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import { page } from 'vitest/browser';
import type {
  NewFields,
  NewRow,
} from '../../../../practice-site/src/features/custom-data/custom-data-service';
import { openApp, type OpenAppOptions } from '../apps/open-app';
import { RowsPage } from './rows-page';

const VIEW = '7ab1e000-0000-4000-8000-000000000099';

export interface RowsSetting extends Partial<OpenAppOptions> {
  fields?: NewFields;
  rows?: NewRow[];
  /** The settings of fields in the view's layout, by field name. */
  cards?: Record<string, { required?: boolean; default_value?: unknown; hidden?: boolean }>;
}

/** A page over a table of books with a text field and a phone number. */
export async function openRows({
  fields = { 備註: { type: 'string' }, 電話: { type: 'phone' } },
  rows = [{ title: '潮間帶', values: { 備註: '第一行\n第二行' }, body: ['退潮之後'] }],
  cards = {},
  ...app
}: RowsSetting = {}) {
  let ids: Record<string, number> = {};
  let rowIds: string[] = [];
  const opened = await openApp({
    ...app,
    app: <RowsPage viewId={VIEW} />,
    async prepare({ services: { customData } }) {
      const made = await customData.makeTable({ name: '書', fields, rows });
      ({ fieldIds: ids, rowIds } = made);
      const entryOf = (name: string) =>
        name === 'title' || name === 'content' ? name : fieldTokenOf(ids[name]!);
      await customData.makeView({
        id: VIEW,
        kind: 'dataset',
        tableId: made.tableId,
        name: '全部的書',
        field_layout: ['title', ...Object.keys(fields), 'content'].map((name) => ({
          entry: entryOf(name),
          width: 'half',
          hidden: false,
          ...cards[name],
        })),
      });
    },
  });
  const { site, http } = opened;
  return {
    ...opened,
    ids,
    rowId: rowIds[0]!,
    box: page.getByRole('dialog'),
    title: page.getByRole('textbox', { name: '標題' }),
    hint: page.getByTestId('row-save-hint'),
    open: (name: string) => page.getByRole('button', { name, exact: true }).click(),
    close: () => page.getByRole('button', { name: '關閉' }).click(),
    stored: (id = rowIds[0]!) => readRow(http, id),
    count: async (endpoint: { method: string; path: string }) => (await site.askedFor(endpoint)).length,
  };
}
