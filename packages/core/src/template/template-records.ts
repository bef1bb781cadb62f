import * as v from 'valibot';
import { idAsText, orAbsent } from '../http/endpoint';

export const templateRatingShape = v.nullable(v.picklist(['good', 'bad']));
/** 好評, 差評, or none. */
export type TemplateRating = v.InferOutput<typeof templateRatingShape>;

const ratingNumbersShape = v.object({
  good_rating_count: v.number(),
  bad_rating_count: v.number(),
  /** A whole percent; null without any rating. */
  good_rating_rate: v.nullable(v.number()),
});
export type RatingNumbers = v.InferOutput<typeof ratingNumbersShape>;

export const ratingAnswerShape = v.object({ my_rating: templateRatingShape, ...ratingNumbersShape.entries });
export type RatingAnswer = v.InferOutput<typeof ratingAnswerShape>;

const listedEntries = {
  ...v.partial(ratingAnswerShape).entries,
  name: v.string(),
  owner_name: v.string(),
  /** The owner's Personal Code. */
  owner_code: orAbsent(v.string()),
  /** The reader has made something from the template. */
  may_rate: orAbsent(v.boolean()),
  adoption_count: orAbsent(v.number()),
  /** A day, drawn as the site writes it. */
  template_updated_on: orAbsent(v.string()),
};

/** A kind's card read spreads these entries and adds its own. */
export const sharedTemplateCardShape = v.object({
  ...listedEntries,
  id: idAsText,
  description: v.nullish(v.string(), ''),
  owner_id: orAbsent(idAsText),
  /** Ratings go to the listing, so a card without one cannot be rated. */
  listing_id: orAbsent(idAsText),
});
export type SharedTemplateCard = v.InferOutput<typeof sharedTemplateCardShape>;

/** The `template_source` of a row that was made from a template. */
export const templateSourceShape = v.object({
  ...listedEntries,
  listing_id: idAsText,
  description: orAbsent(v.string()),
  is_shared: v.boolean(),
  /** The row holds the template's latest version. Absent for a kind that cannot sync. */
  is_synced: orAbsent(v.boolean()),
});
export type TemplateSource = v.InferOutput<typeof templateSourceShape>;

/** The `template_numbers` that the owner of a shared row reads. */
export const templateNumbersShape = v.object({ adoption_count: v.number(), ...ratingNumbersShape.entries });
export type TemplateNumbers = v.InferOutput<typeof templateNumbersShape>;
