import type { PracticeSite } from '../../practice-site/src/practice-site';
import { bodyOfLog } from '../../practice-site/src/shared/live-body/yjs-body';
import { TYPED_TEXT } from './typed-texts';

/** All that the site holds, as one text to search: its rows, the bodies of its documents, and its files of text. */
export function wordsOfSite(site: PracticeSite): string {
  const { shareable_updates: _logs, ...tables } = site.dump();
  const updates = site.tables.shareable_updates.all();
  const documents = new Set(updates.map(({ shareable_id }) => shareable_id));
  const bodies = [...documents].map((id) =>
    bodyOfLog(updates.flatMap(({ shareable_id, payload }) => (shareable_id === id ? payload! : []))),
  );
  const files = site.tables.storedFiles
    .all()
    .filter(({ type }) => /text|json|xml/.test(type))
    .map(({ id }) => site.files.bytes(id)?.toString());
  return JSON.stringify([tables, bodies, files]);
}

/** Returns a function that tells whether a line of the page shows data of the site: a switch, or words that it stores. */
export function createIsOfSite(site: PracticeSite): (line: string) => boolean {
  const stored = wordsOfSite(site);
  return (line) =>
    /: (?:on|off)$/.test(line) ||
    TYPED_TEXT.test(line) ||
    (/\p{L}{2}/u.test(line) && stored.includes(JSON.stringify(line).slice(1, -1)));
}

/** Ids, times and positions, which differ even between two rows that one press has made. */
const OF_ONE_ROW = /[\da-f]{8}-[\da-f-]{27}|\d+/g;
/**
 * In point charges only the ids are ignored and the times are compared, because several steps of one reply often cost
 * the same.
 */
const OF_ONE_CHARGE = /"id":"[^"]+"/g;

/**
 * Tables in which one step may rightly add equal rows, such as the updates of a document. Uploads and assets are among
 * them because the names of their files are compared in another table, and pushes because a second push of the same
 * commit changes nothing.
 */
const OFTEN_EQUAL = ['shareable_updates', 'assetUploads', 'assets', 'pushRuns'];

/** Notes which rows the site has now. The returned function tells which of those that were added since are equal. */
export function watchForTwins(site: PracticeSite): () => string[] {
  const idsOf = (rows: readonly { id: string }[] = []) => new Set(rows.map(({ id }) => id));
  const before = new Map(Object.entries(site.dump()).map(([table, rows]) => [table, idsOf(rows)]));
  return () =>
    Object.entries(site.dump()).flatMap(([table, rows]) => {
      if (OFTEN_EQUAL.includes(table)) return [];
      const added = rows.filter(({ id }) => !before.get(table)?.has(id));
      const ofOne = table === 'pointCharges' ? OF_ONE_CHARGE : OF_ONE_ROW;
      const bare = added.map((row) => JSON.stringify(row).replace(ofOne, ''));
      return added.flatMap((row, at) =>
        bare.indexOf(bare[at]!) < at ? `${table}: ${JSON.stringify(row)}` : [],
      );
    });
}
