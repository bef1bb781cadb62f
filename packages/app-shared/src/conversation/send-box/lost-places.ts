import {
  AI_CONVERSATION_LIST_TABLES,
  CONVERSATION_LIST_TABLES,
  ENVIRONMENT_TABLES,
} from '@velmora/sync/local-chat-store/chat-tables';
import { hasSyncedOnce } from '@velmora/sync/local-chat-store/first-sync';
import { followTables } from '@velmora/sync/local-chat-store/follow-tables';
import type { ChatQueryBuilder, LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import type { PageServices } from '@velmora/sync/web/create-page-services';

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
  /**
   * Must be called when unsent text is put back into a place whose box may not be on the screen. If the place was
   * deleted, offers the text for copying and resolves to true.
   */
  offerIfGone(place: string, typed: TypedPlace): Promise<boolean>;
  /** Starts following the local database. Only the first call has an effect. */
  follow(reader: LocalChatReader, personId: string): void;
}

const TABLES = [...CONVERSATION_LIST_TABLES, ...AI_CONVERSATION_LIST_TABLES, ...ENVIRONMENT_TABLES];

/**
 * Remembers for which conversation or the like a text was typed. If somebody else deletes that, its send box can never
 * be opened again, so the text is offered for copying.
 */
export function createLostPlaces(page?: Pick<PageServices, 'signOutHasBegun'>): LostPlaces {
  /**
   * The places with a box on the screen or with text. Others are removed, because the functions of a place keep its
   * whole send box in memory.
   */
  const places = new Map<string, TypedPlace & { isShown: boolean; isOffered?: boolean }>();
  /** The ids of the owners that have existed. */
  const known = new Set<string>();
  let device: { reader: LocalChatReader; personId: string } | null = null;

  async function offerIfGone(place: string): Promise<boolean> {
    const typed = places.get(place);
    if (!typed || !device || !hasSyncedOnce(device.reader.powerSync())) return false;
    const title = await typed.owner.whyGone(device.reader.queryBuilder(), device.personId);
    // The row of a new conversation has not synced yet, so a missing row only counts if it existed before.
    if (title === null) known.add(typed.owner.id);
    if (title === null || !known.has(typed.owner.id) || page?.signOutHasBegun()) return false;
    // The person may be typing until the box has disappeared. And another call may have offered the text meanwhile.
    if (places.get(place) !== typed || typed.isShown) return typed.isOffered ?? false;
    places.delete(place);
    const words = typed.readWords();
    typed.dropWords();
    typed.isOffered = words.trim() !== '';
    if (typed.isOffered) typed.offer(title, words);
    return typed.isOffered;
  }

  const look = (place: string) =>
    offerIfGone(place).catch((error: unknown) => {
      console.warn('[send-box] The owner of a text could not be read:', error);
      return false;
    });

  return {
    show(place, typed) {
      const shown = { ...typed, isShown: true };
      places.set(place, shown);
      void look(place);
      return () => {
        shown.isShown = false;
        if (shown.readWords().trim() !== '') void look(place);
        else if (places.get(place) === shown) places.delete(place);
      };
    },
    offerIfGone(place, typed) {
      if (!places.has(place)) places.set(place, { ...typed, isShown: false });
      return look(place);
    },
    follow(reader, personId) {
      if (device) return;
      device = { reader, personId };
      followTables(reader, {
        tables: TABLES,
        errorText: '[send-box] The conversations could not be read:',
        async read() {
          for (const [place, { owner, readWords }] of places)
            if (!known.has(owner.id) || readWords().trim() !== '') await look(place);
        },
      });
    },
  };
}
