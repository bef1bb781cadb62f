/*
 * Defines for each kind how a view is offered as a template. The content is looked up from the
 * view and its table when it is asked for, so a template shows their present state. The table
 * serves as the description and brings the fields that a copy needs.
 */
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { defineTemplates } from '../../shared/template/define-templates';
import type { StoredTable } from '../custom-table/stored-table';
import type { StoredView } from './stored-view';

/** The contents of a template: the settings of a view and the fields of its table, without the rows. */
export interface ViewTemplate {
  view: Pick<StoredView, 'field_layout' | 'settings'>;
  table: StoredTable;
}

const templatesOfKind = (kind: TableViewKind) =>
  defineTemplates<ViewTemplate>({
    name: `${kind}-view`,
    syncs: false,
    find({ tables }, id) {
      // An id of another kind, or a view whose table is gone, gives undefined.
      const view = tables.tableViews.get(id);
      const table = view?.kind === kind && tables.customTables.get(view.tableId);
      if (!table) return undefined;
      const { ownerId, name, field_layout, settings } = view!;
      return {
        ownerId,
        name,
        description: table.name,
        updatedAt: tables.custom_table_change_marks.get(table.id)?.views_changed_at ?? '2026-01-01T00:00:00Z',
        content: { view: { field_layout, settings }, table },
      };
    },
  });

export const VIEW_TEMPLATES = {
  board: templatesOfKind('board'),
  calendar: templatesOfKind('calendar'),
  dataset: templatesOfKind('dataset'),
} satisfies Record<TableViewKind, unknown>;
