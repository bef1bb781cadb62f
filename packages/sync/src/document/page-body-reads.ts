import { isJsonNode } from '@velmora/core/document/body-doc';
import { duplicateRemapIn } from '@velmora/core/document/duplicate-remap';
import type { LoadedPageBody } from '@velmora/core/document/page-requests';
import { parsePageSettings } from '@velmora/core/document/tree/page-settings';
import { isFilledText } from '@velmora/core/text/is-filled-text';
import { parsedJson } from '@velmora/core/json/parsed-json';
import type { WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';

type Rows = Pick<WorkspaceDatabase, 'getAll' | 'getOptional'>;

export interface LogRow {
  id: string;
  payload: string | null;
}

export interface DeviceBody {
  body: LoadedPageBody;
  /** The keys of the rows from which `body.updates` was read. */
  keys: string[];
}

// The keys are texts that may be numbers, and "10" must come after "9". Yjs accepts any order, but is much faster
// with this one.
const LOG_ORDER = 'ORDER BY length(id), id';

/** Reads in one transaction, so that the history and the copy have the same state. */
export const readDeviceBody = (database: Pick<WorkspaceDatabase, 'readTransaction'>, pageId: string) =>
  database.readTransaction(async (rows): Promise<DeviceBody> => {
    const copy = await rows.getOptional<{ content: string | null; body_written_at: string | null }>(
      'SELECT content, body_written_at FROM page_cached_copies WHERE id = ?',
      [pageId],
    );
    const page = await rows.getOptional<{ settings: string | null }>(
      'SELECT settings FROM document_pages WHERE id = ?',
      [pageId],
    );
    const log = await rows.getAll<LogRow>(
      `SELECT id, payload FROM shareable_updates WHERE shareable_id = ? ${LOG_ORDER}`,
      [pageId],
    );
    const content = parsedJson(copy?.content ?? '');
    return {
      keys: log.map(({ id }) => id),
      body: {
        updates: log.flatMap(({ payload }) => payload ?? []),
        content: isJsonNode(content) ? content : null,
        remap: duplicateRemapIn(parsePageSettings(page?.settings ?? null)),
        bodyWrittenOutside: isFilledText(copy?.body_written_at),
      },
    };
  });

/** The keys are read first, so that a long history is not loaded from the database at each change. */
export async function readNewLogRows(
  rows: Rows,
  pageId: string,
  known: ReadonlySet<string>,
): Promise<LogRow[]> {
  const all = await rows.getAll<{ id: string }>('SELECT id FROM shareable_updates WHERE shareable_id = ?', [
    pageId,
  ]);
  const keys = all.map(({ id }) => id).filter((id) => !known.has(id));
  if (keys.length === 0) return [];
  return rows.getAll<LogRow>(
    `SELECT id, payload FROM shareable_updates WHERE id IN (SELECT value FROM json_each(?)) ${LOG_ORDER}`,
    [JSON.stringify(keys)],
  );
}

export async function deviceHoldsBody(rows: Rows, pageId: string): Promise<boolean> {
  const found = await rows.getOptional(
    `SELECT id FROM page_cached_copies WHERE id = ?
     UNION ALL SELECT id FROM shareable_updates WHERE shareable_id = ? LIMIT 1`,
    [pageId, pageId],
  );
  return found !== null;
}
