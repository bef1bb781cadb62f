import { holdsSameData } from '@velmora/core/value/holds-same-data';
import type {
  SharedTemplateCard,
  TemplateNumbers,
  TemplateSource,
} from '@velmora/core/template/template-records';
import { found, refusal } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import { NOT_ALLOWED } from '../permission/rights';
import { mayRate, ratingsOf, type TemplateListingRow } from './listings';

export interface TemplateThing<Content> {
  ownerId: string;
  name: string;
  description: string;
  /** An ISO time. */
  updatedAt: string;
  /**
   * The part that is copied into a row that is made from the template, and again at each sync. A row is in sync while
   * its content equals its template's.
   */
  content: Content;
}

export interface TemplateKind<Content> {
  /** Unique on the site. */
  name: string;
  /** False for a kind whose rows cannot take their template's latest version again. */
  syncs: boolean;
  find(site: Site, id: string): TemplateThing<Content> | undefined;
}

const GONE = '這個範本已經不再分享。';

/**
 * Lets the things of a kind be shared as templates. A template's id is that of its thing. The feature of each kind uses
 * these functions in its own routes, which list the cards, make a row from a template and sync it. Ratings have one
 * route for all kinds.
 */
export function defineTemplates<Content>(kind: TemplateKind<Content>) {
  const listingOf = ({ tables }: Site, templateId: string) =>
    tables.templateListings.find({ kind: kind.name, templateId });
  const adoptionOf = ({ tables }: Site, madeId: string) =>
    tables.templateAdoptions.find({ kind: kind.name, madeId });
  const adoptionCount = ({ tables }: Site, listingId: string) =>
    tables.templateAdoptions.where({ listingId }).length;

  /** The template, if it is shared and the person has not blocked its owner. */
  function offered(site: Site, personId: string, listing: TemplateListingRow | undefined) {
    const thing = listing?.isShared ? kind.find(site, listing.templateId) : undefined;
    const isBlocked =
      thing && site.tables.person_blocks.find({ blocker_id: personId, blocked_id: thing.ownerId });
    return isBlocked ? undefined : thing;
  }

  const listed = (
    site: Site,
    personId: string,
    listing: TemplateListingRow,
    thing: TemplateThing<Content>,
  ) => ({
    ...ratingsOf(site.tables, personId, listing.id),
    listing_id: listing.id,
    name: thing.name,
    description: thing.description,
    owner_name: site.tables.people.get(thing.ownerId)?.name ?? '',
    may_rate: mayRate(site.tables, personId, listing),
    adoption_count: adoptionCount(site, listing.id),
    template_updated_on: new Date(thing.updatedAt).toLocaleDateString('sv', { timeZone: 'Asia/Taipei' }),
  });

  const require = (site: Site, personId: string, templateId: string) =>
    found(offered(site, personId, listingOf(site, templateId)), GONE);

  return {
    /** The template that a person asks for, or a 404. */
    require,

    isShared: (site: Site, id: string) => listingOf(site, id)?.isShared ?? false,

    /** Turns 作為範本分享 on or off. Throws a 403 when anybody but the owner changes it. */
    setShared(site: Site, personId: string, id: string, isShared: boolean): void {
      const listing = listingOf(site, id);
      if (isShared === (listing?.isShared ?? false)) return;
      if (kind.find(site, id)?.ownerId !== personId) throw refusal(403, NOT_ALLOWED);
      if (listing) site.tables.templateListings.put({ ...listing, isShared });
      else site.tables.templateListings.add({ kind: kind.name, templateId: id, isShared });
    },

    /** Returns the cards of the shared templates, the most adopted ones first. */
    cards: (site: Site, personId: string): SharedTemplateCard[] =>
      site.tables.templateListings
        .where({ kind: kind.name })
        .flatMap((listing) => {
          const thing = offered(site, personId, listing);
          return thing
            ? [{ ...listed(site, personId, listing, thing), id: listing.templateId, owner_id: thing.ownerId }]
            : [];
        })
        .sort((one, other) => other.adoption_count - one.adoption_count),

    /** Lets `make` store a new row from the template, and records the adoption. */
    adopt<Row extends { id: string }>(
      site: Site,
      personId: string,
      templateId: string,
      make: (template: TemplateThing<Content>) => Row,
    ): Row {
      const row = make(require(site, personId, templateId));
      const listingId = listingOf(site, templateId)!.id;
      site.tables.templateAdoptions.add({ listingId, kind: kind.name, madeId: row.id, personId });
      return row;
    },

    /** What a sync of the row copies. Throws a 422 when its template is no longer shared. */
    latestFor(site: Site, madeId: string): TemplateThing<Content> {
      const listing = site.tables.templateListings.get(adoptionOf(site, madeId)?.listingId ?? '');
      const thing = listing?.isShared && kind.find(site, listing.templateId);
      if (!thing) throw refusal(422, GONE);
      return thing;
    },

    /** A row's `template_source`. */
    sourceOf(site: Site, personId: string, madeId: string): TemplateSource | null {
      const adoption = adoptionOf(site, madeId);
      const listing = adoption && site.tables.templateListings.get(adoption.listingId);
      const thing = listing && kind.find(site, listing.templateId);
      if (!thing) return null;
      return {
        ...listed(site, personId, listing, thing),
        may_rate: listing.isShared && adoption.personId === personId,
        is_shared: listing.isShared,
        ...(kind.syncs && { is_synced: holdsSameData(thing.content, kind.find(site, madeId)?.content) }),
      };
    },

    /** A row's `template_numbers`, which only its owner reads. */
    numbersOf(site: Site, personId: string, id: string): TemplateNumbers | null {
      const listing = listingOf(site, id);
      if (!listing?.isShared || kind.find(site, id)?.ownerId !== personId) return null;
      const { my_rating: _mine, ...numbers } = ratingsOf(site.tables, personId, listing.id);
      return { adoption_count: adoptionCount(site, listing.id), ...numbers };
    },

    /** Call it when a thing is deleted, whether it is a template or was made from one. */
    remove(site: Site, id: string): void {
      const { templateListings, templateAdoptions, templateRatings } = site.tables;
      templateAdoptions.removeWhere({ kind: kind.name, madeId: id });
      const listingId = listingOf(site, id)?.id;
      if (listingId === undefined) return;
      templateListings.remove(listingId);
      templateAdoptions.removeWhere({ listingId });
      templateRatings.removeWhere({ listingId });
    },
  };
}
