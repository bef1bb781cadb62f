import * as v from 'valibot';
import { call, endpoint } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import {
  ratingAnswerShape,
  templateRatingShape,
  type RatingAnswer,
  type RatingNumbers,
  type TemplateRating,
  type TemplateSource,
} from './template-records';

/** Used for the templates of agents, skills and table views. */
export const templateRatingEndpoint = endpoint({
  method: 'PUT',
  path: '/ai-agent/api/template-listings/:id/rating',
  body: v.object({ rating: templateRatingShape }),
  whenLost: 'again',
  answer: ratingAnswerShape,
});

export const rateTemplate = (
  http: HttpClient,
  listingId: string,
  rating: TemplateRating,
): Promise<RatingAnswer> =>
  call(http, templateRatingEndpoint, { params: { id: listingId }, body: { rating } });

/** The fields of a `TemplateSource` that change only by a rating. */
const RATING_KEYS = ['my_rating', 'good_rating_count', 'bad_rating_count', 'good_rating_rate'] as const;

/** Clicking the current rating again removes it. */
export const ratingAfterPress = (
  current: TemplateRating,
  pressed: NonNullable<TemplateRating>,
): TemplateRating => (current === pressed ? null : pressed);

export const goodRatingRateOf = (good: number, bad: number): number | null =>
  good + bad === 0 ? null : Math.round((good * 100) / (good + bad));

export function numbersAfterRating(
  numbers: RatingNumbers,
  from: TemplateRating,
  to: TemplateRating,
): RatingNumbers {
  const step = (rating: TemplateRating) => Number(to === rating) - Number(from === rating);
  const good = numbers.good_rating_count + step('good');
  const bad = numbers.bad_rating_count + step('bad');
  return { good_rating_count: good, bad_rating_count: bad, good_rating_rate: goodRatingRateOf(good, bad) };
}

type MadeFromTemplate = { template_source?: TemplateSource | null };

/**
 * Keeps the rating from the cached list when a saved row is put into it. The response to a save that was sent before a
 * rating may arrive later and still have the old rating.
 */
export function withHeldTemplateRating<Row extends MadeFromTemplate>(
  held: MadeFromTemplate | null | undefined,
  saved: Row,
): Row {
  const was = held?.template_source;
  if (!was || was.listing_id !== saved.template_source?.listing_id) return saved;
  const rating = Object.fromEntries(
    RATING_KEYS.flatMap((key) => (was[key] === undefined ? [] : [[key, was[key]]])),
  );
  return { ...saved, template_source: { ...saved.template_source, ...rating } };
}
