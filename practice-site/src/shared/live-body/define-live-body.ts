import { isJsonNode, type BodyDoc, type BodyNode } from '@velmora/core/document/body-doc';
import { parsedJson } from '@velmora/core/json/parsed-json';
import type { SyncedRow } from '../../kit/feature';
import { invalid } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import type { ExecutorKind } from '../permission/executors';
import { doc, paragraph } from './blocks';
import { bodyOfLog, isUpdate, updateThatAppends } from './yjs-body';

declare module '../../kit/feature' {
  interface SiteRows {
    /** Until when only one window may insert a body that was written outside the editor. The id is the thing's. */
    seedClaims: { id: string; lapsesAt: number };
    rowCachedCopies: SyncedRow<'page_cached_copies'>;
  }
  interface SiteServices {
    nextUpdateId: () => string;
  }
}

/** How long a window that won a claim has to write the body into the log. */
const CLAIM_SECONDS = 10;

export interface BodyWriter {
  kind: ExecutorKind;
  id: string;
  name: string;
}

export const PRACTICE_WRITER: BodyWriter = { kind: 'agent', id: 'practice', name: 'AI Agent' };

/** A whole body, or the words of its paragraphs. */
export type GivenBody = BodyDoc | string[];

export const blocksOf = (body: GivenBody): BodyNode[] =>
  Array.isArray(body) ? body.map((words) => paragraph(words)) : (body.content ?? []);

export interface LiveBodyKind {
  /** Names the kind in the rows of the log. */
  type: string;
  /** The table with the Cached Copies of this kind. */
  copies: 'page_cached_copies' | 'rowCachedCopies';
  channelOf(id: string): string;
  /** The event that carries an update to the open windows. */
  event: string;
}

/**
 * Gives the things of a kind a body that several people write at once: a log of updates, and the Cached Copy that
 * readers without the editor read. None of it checks rights.
 */
export function defineLiveBody(kind: LiveBodyKind) {
  const rowsOf = ({ tables }: Site, id: string) =>
    tables.shareable_updates.where({ shareable_type: kind.type, shareable_id: id });

  const body = {
    /** The updates in the order in which they arrived. Their ids grow. */
    updates: (site: Site, id: string) =>
      rowsOf(site, id).map((row) => ({ id: Number(row.id), payload: row.payload! })),

    log: (site: Site, id: string): string[] => rowsOf(site, id).map(({ payload }) => payload!),

    /** The body that results from all updates in the log. */
    read: (site: Site, id: string): BodyDoc => bodyOfLog(body.log(site, id)),

    /** Stores an update, and passes it on to every open window but the sender's. */
    append(site: Site, id: string, payload: string, socketId: string | null = null): void {
      if (!isUpdate(payload)) throw invalid({ payload: ['無法讀取這項變更。'] });
      site.tables.shareable_updates.put({
        id: site.services.nextUpdateId(),
        shareable_type: kind.type,
        shareable_id: id,
        payload,
      });
      site.live.broadcast(kind.channelOf(id), kind.event, { payload }, socketId);
    },

    copy({ tables }: Site, id: string) {
      const row = tables[kind.copies].get(id);
      const content = parsedJson(row?.content ?? 'null');
      return { content: isJsonNode(content) ? content : null, writtenAt: row?.body_written_at ?? null };
    },

    /** A copy that was written outside the editor is marked, until a window claims it and writes it into the log. */
    storeCopy(site: Site, id: string, content: BodyDoc, isWrittenOutside = false): void {
      site.tables[kind.copies].put({
        id,
        content: JSON.stringify(content),
        body_written_at: isWrittenOutside ? site.time() : null,
      });
      site.tables.seedClaims.remove(id);
    },

    /**
     * Adds blocks at the end, as an agent or a workflow does. If the log is up to date, open windows show them at once,
     * with the writer's caret.
     */
    write(site: Site, id: string, blocks: BodyNode[], writer: BodyWriter): void {
      const log = body.log(site, id);
      const { content, writtenAt } = body.copy(site, id);
      const cached = content?.content ?? [];
      // So far, only the Cached Copy holds the newest body. The new blocks go there too: no window would copy the old
      // ones into a log that already holds something.
      if (writtenAt || (log.length === 0 && cached.length > 0))
        return body.storeCopy(site, id, doc(...cached, ...blocks), true);

      const { payload, lastBlock } = updateThatAppends(log, blocks);
      body.append(site, id, payload);
      body.storeCopy(site, id, body.read(site, id));
      site.live.broadcast(kind.channelOf(id), 'body.written', { writer, last_block: lastBlock });
    },

    /** Lets only one window at a time insert a body into the log that was written outside the editor. */
    claimSeed(site: Site, id: string) {
      if (!body.copy(site, id).writtenAt) return { claimed: false, marked: false, retry_after: null };
      const leftMs = (site.tables.seedClaims.get(id)?.lapsesAt ?? 0) - site.now();
      if (leftMs > 0) return { claimed: false, marked: true, retry_after: Math.ceil(leftMs / 1000) };
      site.tables.seedClaims.put({ id, lapsesAt: site.now() + CLAIM_SECONDS * 1000 });
      return { claimed: true, marked: true, retry_after: null };
    },

    remove({ tables }: Site, id: string): void {
      tables.shareable_updates.removeWhere({ shareable_type: kind.type, shareable_id: id });
      tables[kind.copies].remove(id);
      tables.seedClaims.remove(id);
    },
  };
  return body;
}

/** Clients order a log by its ids, so these must grow, also from one start of the site to the next. */
export function createUpdateIds(site: Site): () => string {
  let last = site.now() * 1000;
  return () => String(++last);
}
