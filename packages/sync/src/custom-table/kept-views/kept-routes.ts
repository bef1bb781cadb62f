import { calendarEndpoints } from '@velmora/core/calendar/calendar-requests';
import { ROWS_PATH } from '@velmora/core/custom-data/row/row-endpoints';
import { TABLES_PATH } from '@velmora/core/custom-table/table/table-endpoints';
import { VIEW_LIST_PATHS } from '@velmora/core/table-view/view-list-paths';
import type { KeptRecord, KeptViewCopy, KeptViewKind, KeptViewName, KeptViews } from '../kept-views';
import {
  eventStartMs,
  keptEventRangeOf,
  keptUndatedLineCountOf,
  undatedTotalOf,
  windowMsOf,
} from './kept-view-extras';
import { mergedBatch } from './merged-rows';
import { readOnlyAnswer } from './read-only-answer';
import { KEPT_VIEW_KINDS, NO_KEPT_ANSWER, type KeptRoute } from './with-kept-answers';

// Each route returns data in the site's format, some with keys that the site never sends, such as `not_kept`.

const UNDATED_BATCH = 30;
/** This device's format for the position at which the next batch of rows without a date begins. */
const KEPT_PLACE = /^kept:(\d+)$/;
const ONE_ROW = new RegExp(`^${ROWS_PATH}/([^/]+)(/updates)?$`);

const viewListRoutes = KEPT_VIEW_KINDS.map((kind): KeptRoute => ({
  matches: ({ path }) => path === VIEW_LIST_PATHS[kind],
  async answer(_, kept) {
    const [copies, info] = await Promise.all([copiesInOrder(kept, kind), kept.readViewListInfo(kind)]);
    return {
      data: copies.map(({ view }) => ({ ...view, read_only: true })),
      projects: info?.projects ?? [],
      view_order: info?.viewOrder ?? {},
      from_device: true,
    };
  },
}));

/** Always returns a response, with empty lists if there are no copies. */
const tableListRoute: KeptRoute = {
  matches: ({ path }) => path === TABLES_PATH,
  async answer(_, kept) {
    const newest = new Map<string, KeptViewCopy>();
    const projects = new Map<string, KeptRecord>();
    for (const kind of KEPT_VIEW_KINDS) {
      const [copies, info] = await Promise.all([copiesInOrder(kept, kind), kept.readViewListInfo(kind)]);
      for (const copy of copies) {
        const id = String(copy.table.id);
        // Each view has its own copy of the table, and an older one may lack fields.
        if (copy.readAt > (newest.get(id)?.readAt ?? '')) newest.set(id, copy);
      }
      for (const project of info?.projects ?? []) projects.set(String(project.id), project);
    }
    return { data: [...newest.values()].map(({ table }) => table), projects: [...projects.values()] };
  },
};

/** The response has no count of rows, so the list ends with the last stored row. */
const rowsRoute: KeptRoute = {
  matches: ({ path }) => path === ROWS_PATH,
  async answer({ query }, kept) {
    const copies = await rowsAskedOf(kept, query);
    if (copies.length === 0) return NO_KEPT_ANSWER;
    return { data: asReadOnly(await mergedBatch(copies, kept, offsetOf(query))) };
  },
};

/**
 * Returns one row, or with `/updates` the history of its body. That history has no updates, but only the body as it
 * is stored with the row.
 */
const rowRoute: KeptRoute = {
  matches: ({ path }) => ONE_ROW.test(path),
  async answer({ path, query }, kept) {
    const [, id = '', updates] = ONE_ROW.exec(path) ?? [];
    const row = await kept.readRow(decodeURIComponent(id), viewNamedBy(query));
    if (!row) return NO_KEPT_ANSWER;
    return updates ? { data: [], content: row.content ?? null } : asReadOnly([row])[0];
  },
};

const calendarEventsRoute: KeptRoute = {
  matches: ({ path }) => path === calendarEndpoints.events.path,
  async answer({ query }, kept) {
    const window = windowMsOf({ start: query.get('start') ?? '', end: query.get('end') ?? '' });
    const copies = await askedCopies(kept, 'calendar', query.getAll('calendar_views[]'));
    if (!window || copies.length === 0) return NO_KEPT_ANSWER;

    const events = await Promise.all(copies.map(({ viewId }) => kept.readEvents(viewId, window)));
    const inOrder = events
      .flat()
      .map((event) => ({ event, start: eventStartMs(event) }))
      .toSorted((one, other) => one.start - other.start)
      .map(({ event }) => event);
    const isKept = copies.every(({ extras }) => {
      const range = keptEventRangeOf(extras);
      return range && range.startMs <= window.startMs && window.endMs <= range.endMs;
    });
    return isKept ? inOrder : { data: inOrder, not_kept: true };
  },
};

const undatedRoute: KeptRoute = {
  matches: ({ path }) => path === calendarEndpoints.undated.path,
  async answer({ query }, kept) {
    const copies = await askedCopies(kept, 'calendar', query.getAll('calendar_views[]'));
    if (copies.length === 0) return NO_KEPT_ANSWER;
    const sumOf = (countOf: (extras: KeptRecord) => number) =>
      copies.reduce((sum, { extras }) => sum + countOf(extras), 0);
    const keptCount = sumOf(keptUndatedLineCountOf);
    if (!query.has('batch') && !query.has('after'))
      return { data: await undatedLinesFrom(copies, kept, 0, keptCount) };

    // The position may come from the site, before the connection was lost. It is unknown here, so the list starts
    // again.
    const place = Number(KEPT_PLACE.exec(query.get('after') ?? '')?.[1] ?? 0);
    const lines = await undatedLinesFrom(copies, kept, place, UNDATED_BATCH);
    const end = place + lines.length;
    return {
      data: lines,
      ...(place === 0 && { line_count: sumOf(undatedTotalOf) }),
      next: lines.length > 0 && end < keptCount ? `kept:${end}` : null,
    };
  },
};

export const KEPT_ROUTES: readonly KeptRoute[] = [
  ...viewListRoutes,
  tableListRoute,
  rowsRoute,
  rowRoute,
  calendarEventsRoute,
  undatedRoute,
].map((route) => ({
  matches: route.matches,
  async answer(request, copies) {
    // The copies have ordinary rows, which must not appear in 封存 or 垃圾桶.
    if ((request.query.get('view') ?? 'rows') !== 'rows') return NO_KEPT_ANSWER;
    const answer = await route.answer(request, copies);
    return answer === NO_KEPT_ANSWER ? answer : readOnlyAnswer(answer);
  },
}));

/** The order in which the site lists the views is not stored, so they are sorted by name. */
async function copiesInOrder(kept: KeptViews, kind: KeptViewKind): Promise<KeptViewCopy[]> {
  const nameOf = ({ view }: KeptViewCopy) => (typeof view.name === 'string' ? view.name : '');
  return (await kept.readCopies(kind)).toSorted(
    (one, other) =>
      nameOf(one).localeCompare(nameOf(other), 'zh-TW') || one.viewId.localeCompare(other.viewId),
  );
}

/** Returns the requested copies in the requested order, or all copies of the kind if no view is named. */
async function askedCopies(kept: KeptViews, kind: KeptViewKind, ids: string[]): Promise<KeptViewCopy[]> {
  const copies = await copiesInOrder(kept, kind);
  if (ids.length === 0) return copies;
  return [...new Set(ids)].flatMap((id) => copies.find(({ viewId }) => viewId === id) ?? []);
}

/** A request that names no view means all boards. */
function rowsAskedOf(kept: KeptViews, query: URLSearchParams): Promise<KeptViewCopy[]> {
  const [dataset, calendars] = [query.getAll('dataset_view'), query.getAll('calendar_views[]')];
  if (dataset.length > 0) return askedCopies(kept, 'dataset', dataset);
  if (calendars.length > 0) return askedCopies(kept, 'calendar', calendars);
  return askedCopies(kept, 'board', query.getAll('board_views[]'));
}

/** A row without permissions would be treated as editable. */
const asReadOnly = (rows: KeptRecord[]): KeptRecord[] => rows.map((row) => ({ ...row, read_only: true }));

function offsetOf(query: URLSearchParams): number {
  const offset = Number(query.get('offset') ?? 0);
  return Number.isSafeInteger(offset) && offset > 0 ? offset : 0;
}

function viewNamedBy(query: URLSearchParams): KeptViewName | null {
  const kind = KEPT_VIEW_KINDS.find((each) => each === query.get('view_kind'));
  const viewId = query.get('view_id');
  return kind && viewId ? { kind, viewId } : null;
}

async function undatedLinesFrom(
  copies: readonly KeptViewCopy[],
  kept: KeptViews,
  offset: number,
  limit: number,
): Promise<KeptRecord[]> {
  const lines: KeptRecord[] = [];
  let skipped = offset;
  for (const { viewId, extras } of copies) {
    if (lines.length >= limit) break;
    const count = keptUndatedLineCountOf(extras);
    if (skipped < count)
      lines.push(...(await kept.readUndatedLines(viewId, { offset: skipped, limit: limit - lines.length })));
    skipped = Math.max(0, skipped - count);
  }
  return lines;
}
