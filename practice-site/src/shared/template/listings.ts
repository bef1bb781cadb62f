/*
 * Adds the rows behind shared templates to the site's row types, and works out from them who may
 * rate a template and how its ratings stand. Adoptions and ratings both point to a listing through
 * `listingId`, so the functions here work for every kind of template.
 */
import { goodRatingRateOf } from '@velmora/core/template/template-rating';
import type { RatingAnswer } from '@velmora/core/template/template-records';
import type { SiteTables } from '../../kit/feature';

declare module '../../kit/feature' {
  interface SiteRows {
    templateListings: TemplateListingRow;
    templateAdoptions: TemplateAdoptionRow;
    templateRatings: TemplateRatingRow;
  }
}

/** The row stays when sharing is switched off, so that a template which is shared again still has its numbers. */
export interface TemplateListingRow {
  id: string;
  kind: string;
  templateId: string;
  isShared: boolean;
}

export interface TemplateAdoptionRow {
  id: string;
  listingId: string;
  kind: string;
  /** The row that was made from the template. */
  madeId: string;
  personId: string;
}

export interface TemplateRatingRow {
  id: string;
  listingId: string;
  personId: string;
  rating: 'good' | 'bad';
}

/**
 * Needs both a listing that is shared now and an adoption by this person; one adoption is enough,
 * however many rows they made.
 */
export const mayRate = (tables: SiteTables, personId: string, listing: TemplateListingRow): boolean =>
  listing.isShared && tables.templateAdoptions.find({ listingId: listing.id, personId }) !== undefined;

/**
 * The counts cover everybody's ratings, while `my_rating` is this person's alone and null until
 * they rate.
 */
export function ratingsOf(tables: SiteTables, personId: string, listingId: string): RatingAnswer {
  const good = tables.templateRatings.where({ listingId, rating: 'good' }).length;
  const bad = tables.templateRatings.where({ listingId, rating: 'bad' }).length;
  return {
    my_rating: tables.templateRatings.find({ listingId, personId })?.rating ?? null,
    good_rating_count: good,
    bad_rating_count: bad,
    good_rating_rate: goodRatingRateOf(good, bad),
  };
}
