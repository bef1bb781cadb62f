/*
 * Binds one HTTP client to the three calls of the dialog, so that its code passes only the kind
 * and the data.
 */
import type { HttpClient } from '../http/http-client';
import { makeView } from './make-view';
import type { OpenedFields, OpenedViewSettings } from './view-body-over-newest';
import type { ViewBody } from './view-endpoints';
import type { TableViewKind } from './view-list-paths';
import { deleteView, saveOpenedView } from './view-requests';

/** The requests of the dialog with a view's settings. */
export const viewBoxRequestsOver = (http: HttpClient) => ({
  makeView: <Kind extends TableViewKind>(kind: Kind, body: ViewBody, opened: OpenedFields) =>
    makeView(http, kind, body, opened),
  // The view id comes from `opened.view`. If `body` replaces whole lists, `saveOpenedView` reads
  // the newest view and table before it sends them.
  saveView: <Kind extends TableViewKind>(kind: Kind, opened: OpenedViewSettings<Kind>, body: ViewBody) =>
    saveOpenedView(http, kind, opened, body),
  deleteView: (kind: TableViewKind, id: string) => deleteView(http, kind, id),
});
export type ViewBoxRequests = ReturnType<typeof viewBoxRequestsOver>;
