/*
 * Serves the requests for boards, calendars and datasets from one set of handlers, built once per
 * kind, plus a route for the columns of datasets. A handler typically checks the person's right
 * first, then changes the store and answers with the view and its table as that person sees them.
 * Settings go through saveView both when a view is made and when it is changed. The order of views
 * is kept per person, and a public page lists the rows of a view that are public.
 */
import { rowLabel } from '@velmora/core/custom-data/row/row-label';
import { fieldPermissionsEndpoint } from '@velmora/core/table-view/field-permissions';
import { saveDatasetColumnsEndpoint, viewEndpoints } from '@velmora/core/table-view/view-endpoints';
import { VIEW_LIST_PATHS, type TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { VIEW_KINDS } from '@velmora/core/table-view/view-ref';
import { invalid } from '../../kit/refusal';
import { serve, type ReplyOf, type Route } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { projectsOf, requirePlace } from '../../shared/permission/places';
import { defineSharing } from '../../shared/sharing/define-sharing';
import { escapeHtml } from '../../shared/site-page';
import { markChanged } from '../custom-data/change-marks';
import { startOf } from '../custom-data/field-values';
import { isPublic } from '../custom-data/row-sharing';
import { rowsOfTable, stateOf, type StoredRow } from '../custom-data/stored-row';
import { toTaipeiClock } from '../custom-data/taipei-clock';
import type { StoredTable } from '../custom-table/stored-table';
import { mayOpenView, tableAnswer } from '../custom-table/table-answer';
import { tableRights } from '../custom-table/table-rights';
import { fieldPermissionsOf } from './field-permissions';
import { addView, makeFromTemplate, makeTable, removeView } from './make-view';
import { saveView } from './save-view';
import type { StoredView } from './stored-view';
import { viewAnswer } from './view-answer';
import { VIEW_RIGHTS } from './view-rights';
import { VIEW_TEMPLATES } from './view-templates';

/**
 * The routes are built while the module loads. Their handlers use constants declared further down,
 * which works because a handler runs only when a request arrives.
 */
export const viewRoutes = VIEW_KINDS.flatMap(routesOf);

function routesOf(kind: TableViewKind): Route[] {
  // The endpoints of the three kinds differ only in the settings of their views, so all of them are typed as those of
  // boards.
  const endpoints = viewEndpoints[kind] as (typeof viewEndpoints)['board'];
  type ViewReply = ReplyOf<typeof endpoints.list>['data'][number];

  const rights = VIEW_RIGHTS[kind];

  return [
    ...sharingOf(kind).routes,

    serve(endpoints.list, ({ person }, site) => ({
      data: inOwnOrder(site, person.id, openViewsOf(site, person.id, kind)).map(
        (view) => viewAnswer(site, person.id, view) as ViewReply,
      ),
      projects: projectsOf(site, person.id),
      view_order: {},
    })),

    serve(endpoints.make, ({ person, body }, site) => {
      const { custom_table_id: tableId, new_table: newTable, ...settings } = body;
      // A new table takes precedence over a given id. An existing table needs the right to create
      // views on it, which `tableFor` checks.
      const table = newTable ? makeTable(site, person.id, newTable) : tableFor(site, person.id, tableId);
      // The view is first added under the table's name, and the settings then take the same path
      // as a later save. Settings from the form override the date field chosen for a calendar. A
      // name made of spaces is trimmed to nothing and falls back to that of the table.
      const view = addView(site, { kind, tableId: table.id, ownerId: person.id, name: table.name });
      // Without a name of its own, the view is named after its table.
      saveView(site, person.id, view.id, {
        ...(kind === 'calendar' && newTable && placedByFirstDate(table)),
        ...settings,
        name: settings.name?.trim() || table.name,
      });
      return savedReply(site, person.id, view.id);
    }),

    serve(endpoints.save, ({ person, params: { id }, body }, site) => {
      // Seeing the view is enough to get this far. Finer refusals come from `saveView`, which also
      // gets the person: an owner without the right to change fields is refused there when sharing
      // a template.
      rights.require(site, person.id, id, 'view');
      saveView(site, person.id, id, body);
      return savedReply(site, person.id, id);
    }),

    serve(endpoints.delete, ({ person, params: { id } }, site) => {
      rights.require(site, person.id, id, 'delete');
      removeView(site, id);
      return undefined;
    }),

    serve(endpoints.templates, ({ person }, site) => ({
      data: VIEW_TEMPLATES[kind].cards(site, person.id).map((card) => {
        // A template card carries the id of its view, which leads to the table and so to the field
        // names in their present order.
        const { tableId } = site.tables.tableViews.get(card.id)!;
        const { fields } = site.tables.customTables.get(tableId)!;
        return { ...card, field_names: fields.map(({ name }) => name) };
      }),
    })),

    serve(endpoints.makeFromTemplate, ({ person, body }, site) => {
      const { name, place, shared_template_id: templateId } = body;
      // Unlike a view made directly, a copy does not fall back to another name, so a blank one is
      // refused before anything is made.
      if (name.trim() === '') return invalid({ name: ['請輸入名稱。'] });
      // The place is resolved before the copy is made, and the same owner and project then serve
      // both the copy and its starting grants.
      const belonging = { ownerId: person.id, projectId: requirePlace(site, person.id, place) };
      const { id, tableId } = VIEW_TEMPLATES[kind].adopt(site, person.id, templateId, ({ content }) =>
        makeFromTemplate(site, content, { ...belonging, kind, name }),
      );
      // The copied table gets the grants that are usual for its new place. This has to wait for
      // the copy, whose table id is not known before.
      tableRights.lists.set(site, tableId, tableRights.lists.starting(site, belonging));
      return savedReply(site, person.id, id);
    }),

    serve(endpoints.saveOrder, ({ person, body: { ids } }, site) => {
      // A view may have been deleted while the person dragged it.
      const open = openViewsOf(site, person.id, kind).map(({ id }) => id);
      // The set drops repeated ids, and the filter drops those that are deleted, closed to the
      // person or of another kind. From [second, 'deleted', first] remain second and first.
      const placed = [...new Set(ids)].filter((id) => open.includes(id));
      // Views that the request does not name, such as those of another project, keep their order.
      const others = (site.tables.tableViewOrders.get(person.id)?.ids ?? []).filter(
        (id) => !placed.includes(id),
      );
      // One record per person holds the order of all three kinds, so replacing it with `placed`
      // alone would lose the order of the other kinds. With [x, a, b] stored and [b, a] sent, the
      // result is [x, b, a].
      site.tables.tableViewOrders.put({ id: person.id, ids: [...others, ...placed] });
      return undefined;
    }),

    serve(endpoints.readPublishImpact, ({ person, params: { id } }, site) => {
      rights.require(site, person.id, id, 'manage');
      const { tableId } = site.tables.tableViews.get(id)!;
      // Counts only the rows of others, since the person knows about their own.
      const rows = rowsOfTable(site.tables, tableId).filter(
        (row) => row.inherits && row.ownerId !== person.id && stateOf(row) === 'rows',
      );
      // Owners are counted once each: two rows of the same person give one person and two rows.
      return { people: new Set(rows.map(({ ownerId }) => ownerId)).size, inheriting_rows: rows.length };
    }),

    serve(
      { ...fieldPermissionsEndpoint, path: `${VIEW_LIST_PATHS[kind]}/:id/field-permissions` as const },
      ({ person, params: { id } }, site) => {
        rights.require(site, person.id, id, 'edit');
        return fieldPermissionsOf(site, person.id, site.tables.tableViews.get(id)!);
      },
    ),
  ];
}

/**
 * Changes single column settings of a dataset view and leaves those the request does not name. The
 * current settings are read and written back without a pause in between, so no other request can
 * slip in between the two.
 */
export const columnsRoute = serve(saveDatasetColumnsEndpoint, ({ person, params: { id }, body }, site) => {
  VIEW_RIGHTS.dataset.require(site, person.id, id, 'edit');
  const view = site.tables.tableViews.get(id)!;
  const { settings, tableId } = view;
  const { column_order, freeze_point, column_wrap: wrap, column_statistic: statistic } = body;
  const { wrapped_columns: wrapped = [], column_statistics: statistics = {} } = settings;
  // The column's old statistic is taken out first. It comes back below only if the request names a
  // kind, so an empty kind removes it.
  const others = Object.entries(statistics).filter(([column]) => column !== statistic?.column);
  // The settings are spread first because the patch replaces them as one value. Wrapping 'a' in
  // ['a', 'b'] gives ['b', 'a'], so a column is never listed twice, and turning it off gives
  // ['b']. `freeze_point` is compared with undefined, so that null or 0 can be stored too.
  site.tables.tableViews.patch(id, {
    settings: {
      ...settings,
      ...(column_order && { column_order }),
      ...(freeze_point !== undefined && { freeze_point }),
      ...(wrap && {
        wrapped_columns: [
          ...wrapped.filter((each) => each !== wrap.column),
          ...(wrap.on ? [wrap.column] : []),
        ],
      }),
      ...(statistic && {
        column_statistics: Object.fromEntries([
          ...others,
          ...(statistic.kind ? [[statistic.column, statistic.kind]] : []),
        ]),
      }),
    },
  });
  markChanged(site, tableId, 'views');
  return savedReply(site, person.id, id);
});

/** A view's own Share Page. The program only uses that of calendars. */
function sharingOf(kind: TableViewKind) {
  return defineSharing({
    path: VIEW_LIST_PATHS[kind],
    pagePath: `/${kind}-share`,
    rights: VIEW_RIGHTS[kind],
    all: ({ tables }) => tables.tableViews.where({ kind }),
    write(site, id, change, personId) {
      const { tableId } = site.tables.tableViews.patch(id, change)!;
      // Making a view public shows rows to outsiders, so it takes the right to view the rows of
      // the table. Changes that do not turn it on skip this check.
      if ('isPublic' in change && change.isPublic) tableRights.require(site, personId, tableId, 'view_rows');
      markChanged(site, tableId, 'views');
    },
    page: (site, id) => ({ title: site.tables.tableViews.get(id)!.name, html: sharedRowsHtml(site, id) }),
  });
}

/** The public rows of a view, each with its date if the view is a calendar. */
function sharedRowsHtml(site: Site, viewId: string): string {
  const { kind, tableId, settings } = site.tables.tableViews.get(viewId)!;
  // Gives the start of the row's first date as text, or an empty text if the view has no date
  // field or the row no value. Midnight is cut off: '2026-01-01T00:00' becomes '2026-01-01', while
  // '2026-01-01T14:30' becomes '2026-01-01 14:30'.
  const dateOf = ({ values }: StoredRow) => {
    const [item] = values[settings.calendar_field_id ?? ''] ?? [];
    const start = item === undefined ? '' : toTaipeiClock(startOf(item)).toISOString();
    return start.slice(0, 16).replace('T', ' ').replace(' 00:00', '');
  };
  // A row in a calendar needs a date, and an empty text counts as none. The dates are written from
  // year to minute, so comparing them as text puts them in order of time. Rows with equal dates
  // keep the order of the table.
  const lines = rowsOfTable(site.tables, tableId)
    .filter((row) => stateOf(row) === 'rows' && isPublic(site, row) && (kind !== 'calendar' || dateOf(row)))
    .map((row) => ({ row, date: dateOf(row) }))
    .sort((one, other) => one.date.localeCompare(other.date))
    .map(({ row, date }) => {
      // The title is text that people typed, and without escaping a '<' in it would be read as
      // markup.
      const title = escapeHtml(rowLabel({ ...row, shows_title: true }));
      return `<li>${date} <a href="/${kind}-share/${viewId}/data/${row.id}">${title}</a></li>`;
    });
  return `<ul>${lines.join('')}</ul>`;
}

/** The settings of a calendar that is made together with its table, whose form does not ask for them. */
const placedByFirstDate = ({ fields }: StoredTable) => ({
  calendar_field_id: fields.find(({ type }) => type === 'datetime')?.id ?? null,
  calendar_title_picks: ['title'],
});

function tableFor(site: Site, personId: string, tableId = ''): StoredTable {
  tableRights.require(site, personId, tableId, 'create_views');
  return site.tables.customTables.get(tableId)!;
}

/**
 * Reads the view and the table again after the change, so the reply shows what was stored and not
 * what was sent. Callers must have saved everything before they call it.
 */
const savedReply = (site: Site, personId: string, viewId: string) => {
  const view = site.tables.tableViews.get(viewId)!;
  const table = site.tables.customTables.get(view.tableId)!;
  return { view: viewAnswer(site, personId, view) as never, table: tableAnswer(site, personId, table) };
};

/**
 * Keeps the order of the store, which `inOwnOrder` relies on for views that were never ordered.
 */
const openViewsOf = (site: Site, personId: string, kind: TableViewKind) =>
  site.tables.tableViews.all().filter((view) => view.kind === kind && mayOpenView(site, personId, view));

/** Views that the person never ordered follow in the order in which they were made. */
function inOwnOrder({ tables }: Site, personId: string, views: StoredView[]): StoredView[] {
  const ids = tables.tableViewOrders.get(personId)?.ids ?? [];
  // Views without a place share the number after the last one. With [b, a] stored, the views a, b
  // and c get 1, 0 and 2, which gives b, a, c.
  const placeOf = ({ id }: StoredView) => (ids.includes(id) ? ids.indexOf(id) : ids.length);
  return views.toSorted((one, other) => placeOf(one) - placeOf(other));
}
