import {
  AI_CONVERSATION_LIST_TABLES,
  CONVERSATION_LIST_TABLES,
  WORK_FOLDER_TABLES,
} from '@velmora/sync/local-chat-store/chat-tables';
import { hasSyncedOnce } from '@velmora/sync/local-chat-store/first-sync';
import { followTables } from '@velmora/sync/local-chat-store/follow-tables';
import type { ChatQueryBuilder, LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import type { PageServices } from '@velmora/sync/web/page-services';

/** What a text was typed for, such as a conversation. */
export interface TextOwner {
  id: string;
  /** Returns null if it exists, and otherwise a sentence that tells the person what has happened to it. */
  whyGone(queries: ChatQueryBuilder, personId: string): Promise<string | null>;
}

export interface TypedPlace {
  owner: TextOwner;
  readWords(): string;
  dropWords(): void;
  /** Shows the text, so that the person can copy it. */
  offer(title: string, words: string): void;
}

/** The places of the page in which text is kept while the person is elsewhere. */
export interface LostPlaces {
  /** Must be called while the box of the place is on the screen. Returns the function to call when it is not. */
  show(place: string, typed: TypedPlace): () => void;
  /** Offers the text of the place if the place has disappeared. Resolves to whether a text was offered. */
  offerIfGone(place: string): Promise<boolean>;
  /** Starts following the local database. Only the first call has an effect. */
  follow(reader: LocalChatReader, personId: string): void;
}

const TABLES = [...CONVERSATION_LIST_TABLES, ...AI_CONVERSATION_LIST_TABLES, ...WORK_FOLDER_TABLES];

/**
 * Remembers for which conversation or the like a text was typed. If somebody else deletes that, its send box can never
 * be opened again, so the text is offered for copying.
 */
export function createLostPlaces(page?: Pick<PageServices, 'signOutHasBegun'>): LostPlaces {
  const places = new Map<string, TypedPlace & { wasThere: boolean; isShown: boolean }>();
  let device: { reader: LocalChatReader; personId: string } | null = null;

  async function offerIfGone(place: string): Promise<boolean> {
    const typed = places.get(place);
    if (!typed || !device || !hasSyncedOnce(device.reader.powerSync())) return false;
    const title = await typed.owner.whyGone(device.reader.queryBuilder(), device.personId);
    // The row of a new conversation has not synced yet, so a missing row only counts if it existed before.
    if (title === null) typed.wasThere = true;
    if (title === null || !typed.wasThere || page?.signOutHasBegun()) return false;
    // The person may be typing until the box has disappeared.
    if (places.get(place) !== typed || typed.isShown) return false;
    const words = typed.readWords();
    typed.dropWords();
    if (words.trim() !== '') typed.offer(title, words);
    return words.trim() !== '';
  }

  const look = (place: string) =>
    offerIfGone(place).catch((error: unknown) => {
      console.warn('[send-box] The owner of a text could not be read:', error);
      return false;
    });

  return {
    show(place, typed) {
      const before = places.get(place);
      const wasThere = before?.owner.id === typed.owner.id && before.wasThere;
      const shown = { ...typed, wasThere, isShown: true };
      places.set(place, shown);
      void look(place);
      return () => {
        shown.isShown = false;
        void look(place);
      };
    },
    offerIfGone: look,
    follow(reader, personId) {
      if (device) return;
      device = { reader, personId };
      followTables(reader, {
        tables: TABLES,
        errorText: '[send-box] The conversations could not be read:',
        async read() {
          for (const [place, { wasThere, readWords }] of places)
            if (!wasThere || readWords().trim() !== '') await look(place);
        },
      });
    },
  };
}
