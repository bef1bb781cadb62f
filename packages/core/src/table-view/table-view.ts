import * as v from 'valibot';
import { fieldLayoutEntryShape } from '../custom-table/field-layout/field-layout';
import { placeRowEntries } from '../custom-table/table/custom-table';
import { fieldAccessMapShape, optionAccessShape } from '../custom-table/table/field-access';
import { idAsText } from '../http/endpoint';
import { templateNumbersShape, templateSourceShape } from '../template/template-records';
import type { TableViewKind } from './view-list-paths';

const right = v.nullish(v.boolean(), false);
const idOrNull = v.nullish(v.number(), null);
/** Each is `title` or `field:{id}`. */
const tokens = v.nullish(v.array(v.string()), () => []);
const addressOrNull = v.nullish(v.string(), null);

/** The site has a separate list for each kind and does not send the kind. */
const kindOf = <const Kind extends TableViewKind>(kind: Kind) => v.optional(v.literal(kind), kind);

const commonEntries = {
  id: v.pipe(idAsText, v.nonEmpty()),
  name: v.string(),
  /** The table to which the view belongs. */
  custom_table_id: idAsText,
  ...placeRowEntries,

  read_only: v.nullish(v.boolean(), false),
  can_edit: right,
  can_delete: right,
  can_share: right,
  can_publish: right,
  can_manage: right,
  is_public: v.nullish(v.boolean(), false),

  shared_as_template: v.nullish(v.boolean(), false),
  /** How often the view was used as a template, and how it was rated. Null if it is not shared as one. */
  template_numbers: v.fallback(v.nullish(templateNumbersShape, null), null),
  /** The template from which the view was made. */
  template_source: v.fallback(v.nullish(templateSourceShape, null), null),

  /** Null if the view uses the default layout of its table. */
  field_layout: v.nullish(v.array(fieldLayoutEntryShape), null),
  /** What the person may do with each field. If missing, all fields can be seen and changed. */
  field_words: v.optional(fieldAccessMapShape),
  /** The options that the person may select. For a field without an entry, all of them. */
  option_words: v.optional(optionAccessShape),

  /** The address of the view's Grant List. Null for people who may not read it. */
  permissions: addressOrNull,
  /** The address of its 欄位權限. Null for people who may not read them. */
  field_permissions: addressOrNull,
};

const boardViewShape = v.object({
  kind: kindOf('board'),
  ...commonEntries,
  board_title_picks: tokens,
  board_color_field_id: idOrNull,
});

const calendarViewShape = v.object({
  kind: kindOf('calendar'),
  ...commonEntries,
  calendar_field_id: idOrNull,
  calendar_color_field_id: idOrNull,
  calendar_title_picks: tokens,
  /** The Custom Link of the calendar's Share Page. */
  slug: v.nullish(v.string(), null),
});

const datasetViewShape = v.object({
  kind: kindOf('dataset'),
  ...commonEntries,
  column_order: tokens,
  hidden_columns: tokens,
  wrapped_columns: tokens,
  /** The statistic of each column, by the token of the column. */
  column_statistics: v.nullish(v.record(v.string(), v.string()), () => ({})),
  freeze_point: v.nullish(v.string(), null),
});

export const tableViewShapes = {
  board: boardViewShape,
  calendar: calendarViewShape,
  dataset: datasetViewShape,
} satisfies Record<TableViewKind, v.GenericSchema>;

export type BoardView = v.InferOutput<typeof boardViewShape>;
export type CalendarView = v.InferOutput<typeof calendarViewShape>;
export type DatasetView = v.InferOutput<typeof datasetViewShape>;

/** A view as the site sends it. `TableView<'board'>` is the same as `BoardView`. */
export type TableView<Kind extends TableViewKind = TableViewKind> = {
  board: BoardView;
  calendar: CalendarView;
  dataset: DatasetView;
}[Kind];
