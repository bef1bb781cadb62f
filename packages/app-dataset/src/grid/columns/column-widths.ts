import type { CustomTableFieldType } from '@velmora/core/custom-table/field/field-type';
import { isKnownFieldType } from '@velmora/core/custom-table/field/field-type-traits';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import type { GridWidths } from '@velmora/hooks/dataset/columns/grid-setting-store';

/** A column cannot be narrower than this, so that its edge can still be dragged. */
export const LEAST_WIDTH = 56;

const WIDTH_OF_KIND = { tick: 36, open: 36, title: 240 };
const WIDTH_OF_UNKNOWN_TYPE = 160;
const WIDTH_OF_TYPE: Record<CustomTableFieldType, number> = {
  string: 200,
  number: 130,
  datetime: 180,
  checkbox: 130,
  url: 200,
  email: 200,
  phone: 150,
  select: 150,
  user: 190,
  picture: 170,
  relation: 220,
  created_at: 160,
  updated_at: 160,
  created_by: 140,
  row_id: 140,
  rollup: 170,
  formula: 170,
};

/** Returns the default width of a column in pixels. */
export function normalWidthOf({ kind, field }: Pick<GridColumn, 'kind' | 'field'>): number {
  if (kind !== 'field') return WIDTH_OF_KIND[kind];
  return field && isKnownFieldType(field.type) ? WIDTH_OF_TYPE[field.type] : WIDTH_OF_UNKNOWN_TYPE;
}

export const widthOf = (widths: GridWidths, column: GridColumn): number =>
  widths[column.id] ?? normalWidthOf(column);
