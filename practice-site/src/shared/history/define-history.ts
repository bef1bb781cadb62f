import { historyEndpointsUnder } from '@velmora/core/history/history-requests';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { found } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import type { Rights } from '../permission/rights';

declare module '../../kit/feature' {
  interface SiteRows {
    historyRecords: HistoryRow;
  }
}

export interface HistoryRow extends Omit<ChangedBy, 'personId'> {
  id: string;
  /** The kind's name and the thing's id, joined by a colon. */
  thing: string;
  /** The time of its newest change. */
  createdAt: string;
  /** The time of its first change, if it has several. */
  beganAt?: string;
  starting: boolean;
  personIds: string[];
  restoredFrom?: string;
  content: Record<string, unknown>;
}

export interface ChangedBy {
  personId?: string;
  agentName?: string;
  workflowName?: string;
}

export interface HistoryKind<Content extends Record<string, unknown>> {
  /** Unique on the site. */
  name: string;
  /** The path of the things; that of one thing is `${path}/:id`. */
  path: string;
  rights: Rights;
  /**
   * If people change the thing again within this many minutes after a record was made, that record is updated, and no
   * new one is added.
   */
  groupMinutes?: number;
  /**
   * The short texts, such as a title, which each save replaces whole. If a person replaces one that somebody else has
   * written, a new record begins, so that the replaced text can be found.
   */
  shortTexts?(content: Content): Record<string, unknown>;
  /** What a record keeps of the thing as it is now. */
  content(site: Site, id: string): Content;
  /** Puts a record's content back, or throws a refusal. What it returns goes into the answer. */
  restore(
    site: Site,
    id: string,
    content: Content,
    asked: Asked,
  ): { skipped?: string[]; [key: string]: unknown } | void;
  /**
   * Returns further keys for the response with a complete record. They may replace its `content`, for example to leave
   * out what the reader may not see.
   */
  moreRecord?(site: Site, id: string, content: Content, asked: Asked): Record<string, unknown>;
}

/** `keys` are those that the client added to the request. */
interface Asked {
  personId: string;
  keys: Record<string, unknown>;
}

/** Gives a kind of thing its 版本紀錄. The result holds no state; add its `routes` to the feature's own. */
export function defineHistory<Content extends Record<string, unknown>>(kind: HistoryKind<Content>) {
  const endpoints = historyEndpointsUnder(`${kind.path as '/things'}/:id`);
  const { rights, groupMinutes = 0 } = kind;
  const keyOf = (id: string) => `${kind.name}:${id}`;
  const rowsOf = ({ tables }: Site, id: string) => tables.historyRecords.where({ thing: keyOf(id) });
  const rowOf = (site: Site, id: string, recordId: string) =>
    found(rowsOf(site, id).find((row) => row.id === recordId));

  const add = (site: Site, id: string, row: Partial<HistoryRow>) =>
    site.tables.historyRecords.add({
      thing: keyOf(id),
      createdAt: site.time(),
      starting: false,
      personIds: [],
      content: kind.content(site, id),
      ...row,
    });

  /** Keeps the thing as it is now as its 起點 record, unless it has records already. Call it before a change. */
  function begin(site: Site, id: string, createdAt = site.time()): void {
    if (rowsOf(site, id).length === 0) add(site, id, { starting: true, createdAt });
  }

  /** Call it after a change. Nothing is written when the content is that of the newest record. */
  function record(
    site: Site,
    id: string,
    { personId, ...executor }: ChangedBy,
    createdAt = site.time(),
  ): void {
    const last = rowsOf(site, id).at(-1);
    const content = kind.content(site, id);
    if (holdsSameData(last?.content, content)) return;
    const personIds = personId ? [personId] : [];
    const isRecent =
      last && Date.parse(createdAt) - Date.parse(last.beganAt ?? last.createdAt) < groupMinutes * 60_000;
    const isShared = isRecent && !last.starting && !last.restoredFrom && isByPeople(last);
    if (isShared && isByPeople(executor) && !replacesOthers(last, content, personId)) {
      site.tables.historyRecords.put({
        ...last,
        content,
        beganAt: last.beganAt ?? last.createdAt,
        createdAt,
        personIds: [...new Set([...last.personIds, ...personIds])],
      });
    } else {
      add(site, id, { ...executor, personIds, createdAt });
    }
  }

  function replacesOthers(last: HistoryRow, content: Content, personId = ''): boolean {
    if (!kind.shortTexts || last.personIds.every((id) => id === personId)) return false;
    const now = kind.shortTexts(content);
    return Object.entries(kind.shortTexts(last.content as Content)).some(
      ([name, text]) => !holdsSameData(text, now[name]),
    );
  }

  const routes = [
    serve(endpoints.list, ({ person, params }, site) => {
      rights.require(site, person.id, params.id, 'view');
      return {
        data: rowsOf(site, params.id)
          .toReversed()
          .map((row) => answerOf(site, row)),
      };
    }),

    serve(endpoints.record, ({ person, params, url }, site) => {
      rights.require(site, person.id, params.id, 'view');
      const row = rowOf(site, params.id, params.record);
      const asked = { personId: person.id, keys: Object.fromEntries(url.searchParams) };
      const more = kind.moreRecord?.(site, params.id, row.content as Content, asked);
      return { data: { content: row.content, ...more, ...answerOf(site, row) } };
    }),

    serve(endpoints.restore, ({ person, params: { id, record: recordId }, body = {} }, site) => {
      rights.require(site, person.id, id, 'edit');
      const { content } = rowOf(site, id, recordId);
      // Whatever no record holds yet is recorded first, so that the restore can be undone.
      record(site, id, {});
      const before = kind.content(site, id);
      const more = kind.restore(site, id, content as Content, { personId: person.id, keys: body });
      const hasChanged = !holdsSameData(before, kind.content(site, id));
      const written = hasChanged && add(site, id, { personIds: [person.id], restoredFrom: recordId });
      return { skipped: [], ...more, record: written ? answerOf(site, written) : null };
    }),
  ];

  return {
    routes,
    begin,
    record,
    /** Makes a change between `begin` and `record`. */
    track<Result>(site: Site, id: string, by: ChangedBy, change: () => Result): Result {
      begin(site, id);
      const result = change();
      record(site, id, by);
      return result;
    },
    /** Call it when the thing is deleted. */
    remove: ({ tables }: Site, id: string) => tables.historyRecords.removeWhere({ thing: keyOf(id) }),
  };
}

const isByPeople = ({ agentName, workflowName }: ChangedBy) => !agentName && !workflowName;

function answerOf({ tables }: Site, row: HistoryRow) {
  const people = row.personIds.map((id) => ({ name: tables.people.get(id)?.name ?? '' }));
  return {
    id: row.id,
    created_at: row.createdAt,
    starting: row.starting,
    person: people.at(-1) ?? null,
    people,
    agent: row.agentName ? { name: row.agentName } : null,
    workflow: row.workflowName ? { name: row.workflowName } : null,
    restored_from: row.restoredFrom ?? null,
  };
}
