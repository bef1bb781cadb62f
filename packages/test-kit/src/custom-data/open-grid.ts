import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import type { ComponentType } from 'react';
import { page } from 'vitest/browser';
import type {
  NewTable,
  NewView,
} from '../../../../practice-site/src/features/custom-data/custom-data-service';
import { openApp, type OpenAppOptions } from '../apps/open-app';

export const GRID_VIEW = '7ab1e000-0000-4000-8000-0000000000d5';

interface GridSetting extends Pick<NewTable, 'fields' | 'rows'> {
  /**
   * The columns of the view that are required, wrapped or frozen. A column is given by the name of its field, or as
   * `title`.
   */
  required?: string[];
  wrapped?: string[];
  frozen?: string;
  view?: Partial<NewView>;
}

/** Opens the 資料集 in the real shell, on the grid of a new table. */
export async function openGrid(
  app: ComponentType,
  { fields = { 備註: { type: 'string' } }, rows = 3, required = [], wrapped = [], frozen, view }: GridSetting,
  options: Omit<OpenAppOptions, 'app' | 'prepare'> = {},
) {
  let made = { tableId: '', fieldIds: {} as Record<string, number>, rowIds: [] as string[] };
  const tokenOf = (name: string) => (name === 'title' ? name : fieldTokenOf(made.fieldIds[name]!));
  const opened = await openApp({
    at: `/dataset/${GRID_VIEW}`,
    ...options,
    app,
    async prepare({ services: { customData } }) {
      made = await customData.makeTable({ name: '訂單', fields, rows });
      await customData.makeView({
        id: GRID_VIEW,
        kind: 'dataset',
        tableId: made.tableId,
        name: '全部訂單',
        field_layout: ['title', ...Object.keys(fields)].map((name) => ({
          entry: tokenOf(name),
          width: 'third',
          hidden: false,
          ...(required.includes(name) && { required: true }),
        })),
        ...view,
        settings: {
          wrapped_columns: wrapped.map(tokenOf),
          freeze_point: frozen === undefined ? null : tokenOf(frozen),
          ...view?.settings,
        },
      });
    },
  });

  const columnIdOf = (name: string) => (name === 'title' ? name : String(made.fieldIds[name]));
  const line = (title: string) => page.getByRole('row').filter({ hasText: title });
  return {
    ...opened,
    ...made,
    viewId: GRID_VIEW,
    columnIdOf,
    line,
    head: (name: string) =>
      document.querySelector<HTMLElement>(`[data-test=column-head][data-column="${columnIdOf(name)}"]`)!,
    /** The element that a person clicks to type into a cell. */
    face: (rowId: string, name: string) =>
      page.elementLocator(
        document.querySelector(
          `[data-row-id="${rowId}"] [data-column="${columnIdOf(name)}"] [data-test=cell-face]`,
        )!,
      ),
    scrollBox: () => document.querySelector<HTMLElement>('[data-test=grid-scroll-box]')!,
    async stored(rowId: string) {
      return (await opened.site.tables.customRows.get(rowId))!;
    },
  };
}
