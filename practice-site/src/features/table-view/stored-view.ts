import type { FieldLayoutEntry } from '@velmora/core/custom-table/field-layout/field-layout';
import type { SentGrant } from '@velmora/core/permission/permission-answer';
import type { BoardView, CalendarView, DatasetView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';

declare module '../../kit/feature' {
  interface SiteRows {
    tableViews: StoredView;
    /** The order in which a person has put the views of each kind. The id is the person's. */
    tableViewOrders: { id: string; ids: string[] };
  }
}

type BoardSettings = Pick<BoardView, 'board_title_picks' | 'board_color_field_id'>;
type CalendarSettings = Pick<
  CalendarView,
  'calendar_field_id' | 'calendar_color_field_id' | 'calendar_title_picks'
>;
type DatasetSettings = Pick<
  DatasetView,
  'column_order' | 'hidden_columns' | 'wrapped_columns' | 'column_statistics' | 'freeze_point'
>;

export interface StoredView {
  id: string;
  kind: TableViewKind;
  tableId: string;
  ownerId: string;
  name: string;
  isPublic: boolean;
  slug: string | null;
  field_layout: FieldLayoutEntry[] | null;
  /** The settings that only views of this kind have. */
  settings: Partial<BoardSettings & CalendarSettings & DatasetSettings>;
  /** By card token. A card without a list follows the view. */
  fieldGrants: Record<string, SentGrant[]>;
  /** By field id and choice id. A choice without a list follows its field. */
  optionGrants: Record<string, Record<string, SentGrant[]>>;
}
