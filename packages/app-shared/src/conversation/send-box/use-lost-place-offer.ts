import { PageServicesContext } from '@velmora/hooks/page/page-services-context';
import type { Holder } from '@velmora/hooks/shared/hold-value';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { useContext, useEffect, useState } from 'react';
import { useLostWordsToast } from '../../toast/use-lost-words-toast';
import { createLostPlaces, type LostPlaces, type TextOwner, type TypedPlace } from './lost-places';

const lostPlacesOfPage = oncePerPage(createLostPlaces);

function useLostPlaces(): LostPlaces {
  const page = useContext(PageServicesContext);
  const [lostPlaces] = useState(() => (page ? lostPlacesOfPage(page) : createLostPlaces()));
  return lostPlaces;
}

/** Lets the page notice when a place disappears for which a person has typed something. */
export function useFollowedPlaces(reader: LocalChatReader | null, personId = ''): void {
  const lostPlaces = useLostPlaces();
  useEffect(() => {
    if (reader) lostPlaces.follow(reader, personId);
  }, [lostPlaces, reader, personId]);
}

type TypedWords = Pick<TypedPlace, 'readWords' | 'dropWords'>;
type Typed = TypedWords & { offerLostWords: ReturnType<typeof useLostWordsToast> };

/**
 * Offers a text for copying if somebody else deletes what it was typed for, even after the person has left the box.
 * Returns a function that checks this at once, and resolves to whether the text was offered.
 */
export function useLostPlaceOffer(
  keptPlace: string | null,
  owner: TextOwner | null,
  typed: TypedWords,
): () => Promise<boolean> {
  const lostPlaces = useLostPlaces();
  const latest = useLatest({ ...typed, owner, offerLostWords: useLostWordsToast() });
  const ownerId = owner?.id;

  useEffect(() => {
    const { owner: shownFor } = latest.read();
    if (keptPlace === null || ownerId === undefined || !shownFor) return;
    return lostPlaces.show(keptPlace, typedPlaceOf(shownFor, latest));
  }, [lostPlaces, keptPlace, ownerId, latest]);

  return async () =>
    keptPlace !== null && owner !== null && lostPlaces.offerIfGone(keptPlace, typedPlaceOf(owner, latest));
}

const typedPlaceOf = (owner: TextOwner, latest: Pick<Holder<Typed>, 'read'>): TypedPlace => ({
  owner,
  readWords: () => latest.read().readWords(),
  dropWords: () => latest.read().dropWords(),
  offer: (title, words) =>
    void latest.read().offerLostWords({
      title,
      reason: '正在寫的訊息沒有送出。',
      words,
      copyLabel: '複製訊息',
    }),
});
