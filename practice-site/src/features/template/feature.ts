/*
 * Records a person's rating of a shared template and answers with the ratings as they stand after
 * the change.
 */
import { templateRatingEndpoint } from '@velmora/core/template/template-rating';
import { defineFeature } from '../../kit/feature';
import { found, refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import { mayRate, ratingsOf } from '../../shared/template/listings';

// Each kind serves its own cards: see `defineTemplates`.
export default defineFeature({
  routes: [
    serve(templateRatingEndpoint, ({ person, params, body }, { tables }) => {
      const listing = found(
        tables.templateListings.find({ id: params.id, isShared: true }),
        '找不到這個範本。',
      );
      if (!mayRate(tables, person.id, listing)) return refusal(403, '採用過這個範本才能評價。');
      const mine = { listingId: listing.id, personId: person.id };
      // The old rating goes first, so a second rating replaces it instead of adding a row. With a
      // null rating nothing is added after this, which withdraws the earlier one.
      tables.templateRatings.removeWhere(mine);
      if (body.rating !== null) tables.templateRatings.add({ ...mine, rating: body.rating });
      return ratingsOf(tables, person.id, listing.id);
    }),
  ],
});
