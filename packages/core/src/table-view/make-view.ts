import { readTable } from '../custom-table/table/table-requests';
import { call } from '../http/endpoint';
import { lookInList } from '../http/find-new';
import type { HttpClient } from '../http/http-client';
import type { NewTable } from './making/new-table';
import { viewBodyOver, type OpenedFields } from './view-body-over-newest';
import { viewEndpoints, type ViewBody, type ViewTemplateStart } from './view-endpoints';
import type { TableViewKind } from './view-list-paths';
import { readViews, type SavedView } from './view-requests';
import { viewMakeBody } from './view-save-body';
import { isSameText } from '../text/same-text';

const lookForView = (http: HttpClient, kind: TableViewKind, from: 'make' | 'makeFromTemplate', name = '') =>
  lookInList(viewEndpoints[kind][from], {
    read: async () => (await readViews(http, kind)).data,
    isSent: (view) => view.is_mine && isSameText(view.name, name),
    answerOf: async (view) => ({ view, table: await readTable(http, view.custom_table_id) }),
    // Each endpoint returns views of its own kind, but TypeScript cannot infer this for a generic kind.
  }) as never;

/** Creates a view of an existing table, whose fields may have been changed in the same dialog. */
export function makeView<Kind extends TableViewKind>(
  http: HttpClient,
  kind: Kind,
  body: ViewBody,
  opened: OpenedFields,
): Promise<SavedView<Kind>> {
  const { table } = opened;
  const overNewest = async () => {
    const newest = { view: null, table: await readTable(http, table.id) };
    return viewMakeBody(viewBodyOver(body, { ...opened, view: null }, newest), table);
  };
  const made = call(http, viewEndpoints[kind].make, {
    body: body.table ? overNewest : viewMakeBody(body, table),
    look: lookForView(http, kind, 'make', body.name),
  });
  return opened.fieldsOverNewest.outcomeOf(made as Promise<SavedView<Kind>>);
}

/** Creates a view together with its table. */
export function makeViewWithTable<Kind extends TableViewKind>(
  http: HttpClient,
  kind: Kind,
  newTable: NewTable,
): Promise<SavedView<Kind>> {
  const look = lookForView(http, kind, 'make', newTable.name);
  const made = call(http, viewEndpoints[kind].make, { body: { new_table: newTable }, look });
  return made as Promise<SavedView<Kind>>;
}

/** Creates a view and its table from a shared template. */
export function makeViewFromTemplate<Kind extends TableViewKind>(
  http: HttpClient,
  kind: Kind,
  start: ViewTemplateStart,
): Promise<SavedView<Kind>> {
  const look = lookForView(http, kind, 'makeFromTemplate', start.name);
  return call(http, viewEndpoints[kind].makeFromTemplate, { body: start, look }) as Promise<SavedView<Kind>>;
}
