import * as v from 'valibot';
import { idAsText, lenientOptional } from '../http/endpoint';

export const templateRatingShape = v.nullable(v.picklist(['good', 'bad']));
/** The rating 好評 or 差評. Null if there is none. */
export type TemplateRating = v.InferOutput<typeof templateRatingShape>;

const ratingNumbersShape = v.object({
  good_rating_count: v.number(),
  bad_rating_count: v.number(),
  /** A whole percentage. Null if there are no ratings. */
  good_rating_rate: v.nullable(v.number()),
});
export type RatingNumbers = v.InferOutput<typeof ratingNumbersShape>;

export const ratingAnswerShape = v.object({ my_rating: templateRatingShape, ...ratingNumbersShape.entries });
export type RatingAnswer = v.InferOutput<typeof ratingAnswerShape>;

const listedEntries = {
  ...v.partial(ratingAnswerShape).entries,
  name: v.string(),
  owner_name: v.string(),
  /** The Personal Code of the owner. */
  owner_code: lenientOptional(v.string()),
  /** Whether the person may rate the template. They must have used it first. */
  may_rate: lenientOptional(v.boolean()),
  adoption_count: lenientOptional(v.number()),
  /** A date in the format in which it is shown. */
  template_updated_on: lenientOptional(v.string()),
};

/** The fields that the templates of all kinds have in common. */
export const sharedTemplateCardShape = v.object({
  ...listedEntries,
  id: idAsText,
  description: v.nullish(v.string(), ''),
  owner_id: lenientOptional(idAsText),
  /** The id for rating the template. A template without one cannot be rated. */
  listing_id: lenientOptional(idAsText),
});
export type SharedTemplateCard = v.InferOutput<typeof sharedTemplateCardShape>;

/** The `template_source` of an item that was made from a template. */
export const templateSourceShape = v.object({
  ...listedEntries,
  listing_id: idAsText,
  description: lenientOptional(v.string()),
  is_shared: v.boolean(),
  /** Whether the item has the latest version of the template. Missing for kinds that cannot be synchronised. */
  is_synced: lenientOptional(v.boolean()),
});
export type TemplateSource = v.InferOutput<typeof templateSourceShape>;

/** The `template_numbers` of an item that its owner shares as a template. */
export const templateNumbersShape = v.object({ adoption_count: v.number(), ...ratingNumbersShape.entries });
export type TemplateNumbers = v.InferOutput<typeof templateNumbersShape>;
