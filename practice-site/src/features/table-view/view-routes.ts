import { VIEW_ENDPOINTS } from '@velmora/core/table-view/view-endpoints';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { VIEW_KINDS } from '@velmora/core/table-view/view-ref';
import { refusal } from '../../kit/refusal';
import { serve, type ReplyOf, type Route } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { projectsOf } from '../../shared/permission/places';
import { mayOpenView } from '../custom-table/table-answer';
import type { StoredView } from './stored-view';
import { viewAnswer } from './view-answer';

export const viewRoutes = VIEW_KINDS.flatMap(routesOf);

function routesOf(kind: TableViewKind): Route[] {
  // What the kinds share is served alike: the endpoints differ in the settings of their views alone.
  const endpoints = VIEW_ENDPOINTS[kind] as (typeof VIEW_ENDPOINTS)['board'];
  type ViewReply = ReplyOf<typeof endpoints.list>['data'][number];

  return [
    serve(endpoints.list, ({ person }, site) => ({
      data: inOwnOrder(site, person.id, openViewsOf(site, person.id, kind)).map(
        (view) => viewAnswer(site, person.id, view) as ViewReply,
      ),
      projects: projectsOf(site, person.id),
      view_order: {},
    })),

    serve(endpoints.saveOrder, ({ person, body: { ids } }, site) => {
      const open = openViewsOf(site, person.id, kind).map(({ id }) => id);
      if (!ids.every((id) => open.includes(id))) return refusal(422, '排序裡有不能開啟的項目。');
      // The others keep their places among themselves, as the views of another place group do.
      const others = (site.tables.tableViewOrders.get(person.id)?.ids ?? []).filter(
        (id) => !ids.includes(id),
      );
      site.tables.tableViewOrders.put({ id: person.id, ids: [...others, ...ids] });
      return undefined;
    }),
  ];
}

const openViewsOf = (site: Site, personId: string, kind: TableViewKind) =>
  site.tables.tableViews.all().filter((view) => view.kind === kind && mayOpenView(site, personId, view));

/** Views that the person never ordered follow in the order in which they were made. */
function inOwnOrder({ tables }: Site, personId: string, views: StoredView[]): StoredView[] {
  const ids = tables.tableViewOrders.get(personId)?.ids ?? [];
  const placeOf = ({ id }: StoredView) => (ids.includes(id) ? ids.indexOf(id) : ids.length);
  return views.toSorted((one, other) => placeOf(one) - placeOf(other));
}
