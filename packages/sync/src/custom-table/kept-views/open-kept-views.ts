import type { CurrentUser } from '@velmora/core/custom-table/row-filter/row-filter-basis';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import type { LocalWorkspaceStore } from '../../local-workspace-store/local-workspace-store';
import { createCalendarViewReader } from './calendar-view-reader';
import { createKeptViews, type KeptViewKeeper } from './create-kept-views';
import { createBoardViewReader, createDatasetViewReader } from './kept-view-readers';
import type { KeptViewDatabase } from './kept-view-store';

export interface OpenKeptViewsParts {
  http: HttpClient;
  person: NonNullable<CurrentUser>;
  connectivity: Pick<Connectivity, 'isOnline' | 'subscribe'>;
  store: Pick<LocalWorkspaceStore, 'openFor' | 'openLocal' | 'openedFor'>;
  /**
   * The computer's clock, even if it is wrong. The site's time is unknown at a start without a connection, and all copies
   * could then look too old and be deleted.
   */
  now?(): number;
}

/** Creates the stored views of one person, in the store that is open for that person. */
export async function openKeptViews(parts: OpenKeptViewsParts): Promise<KeptViewKeeper> {
  const { http, person, connectivity, store, now = Date.now } = parts;
  await store.openFor(person.id);
  const database = await store.openLocal();
  const ofThePerson: KeptViewDatabase = {
    getAll: (...query) => database.getAll(...query),
    getOptional: (...query) => database.getOptional(...query),
    writeTransaction: (write) =>
      database.writeTransaction((transaction) => {
        // The store may have been cleared while the write was waiting.
        if (store.openedFor() !== person.id) throw new Error('The store is no longer open for this person.');
        return write(transaction);
      }),
  };
  return createKeptViews({
    database: ofThePerson,
    readers: {
      dataset: createDatasetViewReader({ http, person }),
      board: createBoardViewReader({ http, person }),
      calendar: createCalendarViewReader({ http, person, now }),
    },
    now,
    connectivity,
  });
}
