import { serverMessage } from '@velmora/core/http/failure-lines';
import { numbersAfterRating, ratingAfterPress } from '@velmora/core/template/template-rating';
import type { RatingAnswer, RatingNumbers, TemplateRating } from '@velmora/core/template/template-records';
import { RATING_FAILED } from '@velmora/core/template/template-words';
import { createStore } from 'zustand/vanilla';

export interface TemplateRatingState {
  myRating: TemplateRating;
  numbers: RatingNumbers;
  /** Empty if there is no error. */
  error: string;
}

/** The rating of one card. A change is shown at once, and reverted if it is refused. */
export function createTemplateRatingStore(first: Partial<RatingAnswer>) {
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
