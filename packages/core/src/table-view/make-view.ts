import type { CustomTable } from '../custom-table/table/custom-table';
import { tableEndpoints } from '../custom-table/table/table-endpoints';
import { readTable } from '../custom-table/table/table-requests';
import { call } from '../http/endpoint';
import { lookInList, makeOnce, type MakeTries } from '../http/find-new';
import type { HttpClient } from '../http/http-client';
import { PRIVATE_PLACE } from '../permission/permission-answer';
import type { NewTable } from './making/new-table';
import { viewBodyOver, type OpenedFields } from './view-body-over-newest';
import { VIEW_ENDPOINTS, type ViewBody, type ViewTemplateStart } from './view-endpoints';
import type { TableViewKind } from './view-list-paths';
import { readViews, saveOpenedView, saveView, type SavedView } from './view-requests';
import { viewMakeBody } from './view-save-body';

/**
 * One for each opening of a dialog for a new view: if the response to a press was lost, the next press finds the view that
 * the first one has made, and saves into it what was changed since.
 */
export type ViewMakeTries<Kind extends TableViewKind = TableViewKind> = MakeTries<SavedView<Kind>>;

const lookForView = (http: HttpClient, kind: TableViewKind, from: 'make' | 'makeFromTemplate', name = '') =>
  lookInList(VIEW_ENDPOINTS[kind][from], {
    read: async () => (await readViews(http, kind)).data,
    isSent: (view) => view.is_mine && view.name === name.trim(),
    answerOf: async (view) => ({ view, table: await readTable(http, view.custom_table_id) }),
    mayDiffer: true,
    // Each endpoint returns views of its own kind, but TypeScript cannot infer this for a generic kind.
  }) as never;

/** Creates a view of an existing table, whose fields may have been changed in the same dialog. */
export function makeView<Kind extends TableViewKind>(
  http: HttpClient,
  kind: Kind,
  body: ViewBody,
  opened: OpenedFields,
  tries: ViewMakeTries<Kind>,
): Promise<SavedView<Kind>> {
  const { table } = opened;
  const overNewest = async () => {
    const newest = { view: null, table: await readTable(http, table.id) };
    return viewMakeBody(viewBodyOver(body, { ...opened, view: null }, newest), table);
  };
  const make = () => {
    const made = call(http, VIEW_ENDPOINTS[kind].make, {
      body: body.table ? overNewest : viewMakeBody(body, table),
      look: Object.assign(lookForView(http, kind, 'make', body.name), { given: body }),
    });
    return opened.fieldsOverNewest.outcomeOf(made as Promise<SavedView<Kind>>);
  };
  return makeOnce(tries, make, ({ view }) => saveOpenedView(http, kind, { ...opened, view }, body));
}

/** Creates a view together with its table. */
export function makeViewWithTable<Kind extends TableViewKind>(
  http: HttpClient,
  kind: Kind,
  newTable: NewTable,
  tries: ViewMakeTries<Kind>,
): Promise<SavedView<Kind>> {
  const { name, place, fields = [], ...part } = newTable;
  const look = lookForView(http, kind, 'make', name);
  const make = () => call(http, VIEW_ENDPOINTS[kind].make, { body: { new_table: newTable }, look });
  return makeOnce(tries, make as () => Promise<SavedView<Kind>>, async ({ view, table }) => {
    await moveTable(http, table, place);
    const idOf = (sent: (typeof fields)[number]) =>
      table.fields.find((field) => field.name === sent.name && field.type === sent.type)?.id;
    const saved = fields.map((field) => ({ ...field, id: idOf(field) }));
    return saveView(http, kind, view.id, { name, table: { ...part, name, fields: saved } });
  });
}

/** Creates a view and its table from a shared template. */
export function makeViewFromTemplate<Kind extends TableViewKind>(
  http: HttpClient,
  kind: Kind,
  start: ViewTemplateStart,
  tries: ViewMakeTries<Kind>,
): Promise<SavedView<Kind>> {
  const { name, place } = start;
  const look = lookForView(http, kind, 'makeFromTemplate', name);
  const make = () => call(http, VIEW_ENDPOINTS[kind].makeFromTemplate, { body: start, look });
  return makeOnce(tries, make as () => Promise<SavedView<Kind>>, async ({ view, table }) => {
    await moveTable(http, table, place);
    return saveView(http, kind, view.id, { name, table: { name } });
  });
}

async function moveTable(http: HttpClient, { id, project }: CustomTable, place: string): Promise<void> {
  if (place !== (project?.id ?? PRIVATE_PLACE))
    await call(http, tableEndpoints.save, { params: { id }, body: { place } });
}
