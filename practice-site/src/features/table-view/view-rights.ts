/*
 * Defines who may do what with a view, once for each of the three kinds, on top of the rights of
 * its table. A view stores its owner but no project, so the project is read from the table each
 * time. Having no right on the table closes the view, whatever its own grants say.
 */
import { VIEW_LIST_PATHS, type TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { definePermissions } from '../../shared/permission/define-permissions';
import { DELETE, EDIT, MANAGE, VIEW } from '../../shared/permission/permission-kind';
import { tableRights, tellOfPermissions } from '../custom-table/table-rights';

/** A view is always in the same project as its table, or in 私人 with it. */
const rightsOfKind = (kind: TableViewKind) =>
  definePermissions({
    name: `${kind}-view`,
    path: VIEW_LIST_PATHS[kind],
    rights: [MANAGE, EDIT, DELETE, VIEW],
    move: 'never',
    starting: { members: ['view'], executors: ['view'] },
    // The kind is compared too, so the id of a calendar is not found under the rights of boards.
    find({ tables }, id) {
      const view = tables.tableViews.get(id);
      const table = view?.kind === kind && tables.customTables.get(view.tableId);
      return table ? { ownerId: view!.ownerId, projectId: table.projectId } : undefined;
    },
    // Without any right on the table, nobody sees anything of its views.
    isReached: (site, id, asker) =>
      tableRights.may(site, asker, site.tables.tableViews.get(id)!.tableId, 'view'),
    placeOfNew: (site, personId, tableId) =>
      tableRights.require(site, personId, tableId, 'create_views').projectId,
    // Only the owner is written, since the project belongs to the table.
    write(site, id, { ownerId }): void {
      const { tableId } = site.tables.tableViews.patch(id, { ownerId })!;
      tellOfPermissions(site, tableId);
    },
  });

export const VIEW_RIGHTS = {
  board: rightsOfKind('board'),
  calendar: rightsOfKind('calendar'),
  dataset: rightsOfKind('dataset'),
} satisfies Record<TableViewKind, unknown>;
