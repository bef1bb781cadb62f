import type { CustomTable } from '../custom-table/table/custom-table';
import { tableEndpoints } from '../custom-table/table/table-endpoints';
import { readTable } from '../custom-table/table/table-requests';
import { call } from '../http/endpoint';
import { findNew, lookSince } from '../http/find-new';
import type { HttpClient } from '../http/http-client';
import { PRIVATE_PLACE } from '../permission/permission-answer';
import type { NewTable } from './making/new-table';
import { viewBodyOver, type OpenedFields } from './view-body-over-newest';
import { VIEW_ENDPOINTS, type ViewBody, type ViewTemplateStart } from './view-endpoints';
import type { TableViewKind } from './view-list-paths';
import { readViews, saveOpenedView, saveView, type SavedView } from './view-requests';
import { viewMakeBody } from './view-save-body';

/**
 * What a dialog for a new view has sent so far. One for each opening: if the response to a press was lost, the next press
 * finds the view that the first one has made, and saves into it what was changed since.
 */
export interface ViewMakeTries<Kind extends TableViewKind = TableViewKind> {
  /** The ids of the views from before the first press. */
  known?: string[];
  names: string[];
  made?: SavedView<Kind>;
}

async function makeOnce<Kind extends TableViewKind>(
  http: HttpClient,
  kind: Kind,
  tries: ViewMakeTries<Kind>,
  name: string,
  request: {
    from: 'make' | 'makeFromTemplate';
    send(look: ReturnType<typeof lookSince>): Promise<SavedView<Kind>>;
    saveAgain(made: SavedView<Kind>): Promise<SavedView<Kind>>;
  },
): Promise<SavedView<Kind>> {
  const find = async (known: string[]) => {
    const { data } = await readViews(http, kind);
    const isSent = (view: (typeof data)[number]) => view.is_mine && tries.names.includes(view.name);
    const view = findNew(VIEW_ENDPOINTS[kind][request.from], data, known, isSent);
    return view && { view, table: await readTable(http, view.custom_table_id) };
  };
  tries.made ??= (tries.known && (await find(tries.known))) ?? undefined;
  if (tries.made) return request.saveAgain(tries.made);
  tries.names.push(name);
  const readKnown = async () => (tries.known ??= (await readViews(http, kind)).data.map(({ id }) => id));
  return request.send(lookSince(readKnown, find));
}

/** Creates a view of an existing table, whose fields may have been changed in the same dialog. */
export function makeView<Kind extends TableViewKind>(
  http: HttpClient,
  kind: Kind,
  body: ViewBody,
  opened: OpenedFields,
  tries: ViewMakeTries<Kind>,
): Promise<SavedView<Kind>> {
  const { table } = opened;
  return makeOnce(http, kind, tries, body.name ?? '', {
    from: 'make',
    send: (look) => {
      const overNewest = async () => {
        const newest = { view: null, table: await readTable(http, table.id) };
        return viewMakeBody(viewBodyOver(body, { ...opened, view: null }, newest), table);
      };
      const made = call(http, VIEW_ENDPOINTS[kind].make, {
        body: body.table ? overNewest : viewMakeBody(body, table),
        look: look as never,
      });
      return opened.fieldsOverNewest.outcomeOf(made as Promise<SavedView<Kind>>);
    },
    saveAgain: ({ view }) => saveOpenedView(http, kind, { ...opened, view }, body),
  });
}

/** Creates a view together with its table. */
export function makeViewWithTable<Kind extends TableViewKind>(
  http: HttpClient,
  kind: Kind,
  newTable: NewTable,
  tries: ViewMakeTries<Kind>,
): Promise<SavedView<Kind>> {
  const { name, place, fields = [], ...part } = newTable;
  return makeOnce(http, kind, tries, name, {
    from: 'make',
    send: (look) =>
      call(http, VIEW_ENDPOINTS[kind].make, {
        body: { new_table: newTable },
        look: look as never,
      }) as Promise<SavedView<Kind>>,
    async saveAgain({ view, table }) {
      await moveTable(http, table, place);
      const idOf = (sent: (typeof fields)[number]) =>
        table.fields.find((field) => field.name === sent.name && field.type === sent.type)?.id;
      const saved = fields.map((field) => ({ ...field, id: idOf(field) }));
      return saveView(http, kind, view.id, { name, table: { ...part, name, fields: saved } });
    },
  });
}

/** Creates a view and its table from a shared template. */
export const makeViewFromTemplate = <Kind extends TableViewKind>(
  http: HttpClient,
  kind: Kind,
  start: ViewTemplateStart,
  tries: ViewMakeTries<Kind>,
): Promise<SavedView<Kind>> =>
  makeOnce(http, kind, tries, start.name, {
    from: 'makeFromTemplate',
    send: (look) =>
      call(http, VIEW_ENDPOINTS[kind].makeFromTemplate, {
        body: start,
        look: look as never,
      }) as Promise<SavedView<Kind>>,
    async saveAgain({ view, table }) {
      await moveTable(http, table, start.place);
      return saveView(http, kind, view.id, { name: start.name, table: { name: start.name } });
    },
  });

async function moveTable(http: HttpClient, { id, project }: CustomTable, place: string): Promise<void> {
  if (place !== (project?.id ?? PRIVATE_PLACE))
    await call(http, tableEndpoints.save, { params: { id }, body: { place } });
}
