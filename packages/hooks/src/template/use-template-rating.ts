import { useQueryClient, type QueryKey } from '@tanstack/react-query';
import { useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { serverMessage } from '@velmora/core/http/failure-lines';
import { rateTemplate, numbersAfterRating, ratingAfterPress } from '@velmora/core/template/template-rating';
import type { RatingAnswer, TemplateRating, RatingNumbers } from '@velmora/core/template/template-records';
import { RATING_FAILED } from '@velmora/core/template/template-words';
import { useHttpClient } from '../http/http-client-context';
import { useLatest } from '../shared/use-latest';

export interface TemplateRatingOptions {
  /** The query key of the list that contains the card. */
  cardsKey: QueryKey;
  onRated?: (answer: RatingAnswer) => void;
}

/** 好評 and 差評 for a card or a Template Source. They are saved at once, independently of any form. */
export function useTemplateRating(
  card: Partial<RatingAnswer> & { listing_id?: string },
  options: TemplateRatingOptions,
) {
  const http = useHttpClient();
  const cache = useQueryClient();
  const latest = useLatest(options);
  const [rating] = useState(() => createTemplateRatingStore(card));
  const { listing_id, my_rating, good_rating_count, bad_rating_count, good_rating_rate } = card;
  useLayoutEffect(
    () => rating.follow({ my_rating, good_rating_count, bad_rating_count, good_rating_rate }),
    [rating, listing_id, my_rating, good_rating_count, bad_rating_count, good_rating_rate],
  );

  async function press(pressed: NonNullable<TemplateRating>) {
    if (!listing_id) return;
    const answer = await rating.press(pressed, (next) => rateTemplate(http, listing_id, next));
    if (!answer) return;
    const { cardsKey, onRated } = latest.read();
    // Not read again now, because the order of the cards could change while the person is looking at them.
    void cache.invalidateQueries({ queryKey: cardsKey, refetchType: 'none' });
    onRated?.(answer);
  }

  return { ...useStore(rating.store), press };
}

interface TemplateRatingState {
  myRating: TemplateRating;
  numbers: RatingNumbers;
  /** Empty if there is no error. */
  error: string;
}

/** The rating of one card. A change is shown at once, and reverted if it is refused. */
function createTemplateRatingStore(first: Partial<RatingAnswer>) {
  const store = createStore<TemplateRatingState>(() => ({ ...shownOf(first), error: '' }));
  let isSending = false;

  return {
    store,
    /** Applies the values after the card was read again. */
    follow(card: Partial<RatingAnswer>) {
      if (!isSending) store.setState(shownOf(card));
    },
    /** Returns the response. Null if the request was refused, or if another one is still running. */
    async press(
      pressed: NonNullable<TemplateRating>,
      send: (rating: TemplateRating) => Promise<RatingAnswer>,
    ) {
      if (isSending) return null;
      isSending = true;
      const { myRating, numbers } = store.getState();
      const next = ratingAfterPress(myRating, pressed);
      store.setState({ myRating: next, numbers: numbersAfterRating(numbers, myRating, next), error: '' });
      try {
        const answer = await send(next);
        store.setState(shownOf(answer));
        return answer;
      } catch (failure) {
        store.setState({ myRating, numbers, error: serverMessage(failure, RATING_FAILED) });
        return null;
      } finally {
        isSending = false;
      }
    },
  };
}

const shownOf = ({
  my_rating = null,
  good_rating_count = 0,
  bad_rating_count = 0,
  good_rating_rate = null,
}: Partial<RatingAnswer>) => ({
  myRating: my_rating,
  numbers: { good_rating_count, bad_rating_count, good_rating_rate },
});
