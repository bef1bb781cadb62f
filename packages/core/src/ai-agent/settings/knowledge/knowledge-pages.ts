import * as v from 'valibot';
import { UNTITLED_PAGE_TITLE } from '../../../document/page-title';
import { idAsText, rowsOf } from '../../../http/endpoint';
import { PRIVATE_PLACE_LABEL } from '../../../sharing/place-groups';
import { flag } from '../lists/list-rows';

const offeredPageShape = v.object({
  id: idAsText,
  title: v.nullish(v.string(), ''),
  place: v.nullish(v.object({ name: v.string() }), null),
  estimated_tokens: v.nullish(v.number(), null),
});

const pageShape = v.object({
  ...offeredPageShape.entries,
  state: v.picklist(['counts', 'archived', 'trashed', 'not_granted']),
});

export const knowledgeChoicesShape = v.object({
  picked: rowsOf(pageShape),
  /** The estimated number of tokens that whole pages may take up in the prompt. */
  budget: v.number(),
  most_pages: v.number(),
});

export const knowledgeOfferShape = v.object({
  pages: rowsOf(offeredPageShape),
  /** True if the list was cut off after `cap` pages. */
  capped: flag,
  cap: v.fallback(v.number(), 0),
});

export type OfferedKnowledgePage = v.InferOutput<typeof offeredPageShape>;
export type KnowledgePage = v.InferOutput<typeof pageShape>;
export type KnowledgeChoices = v.InferOutput<typeof knowledgeChoicesShape>;
export type KnowledgeOffer = v.InferOutput<typeof knowledgeOfferShape>;

export function offeredNotPicked(
  pages: readonly OfferedKnowledgePage[],
  ids: readonly string[],
): OfferedKnowledgePage[] {
  return pages.filter(({ id }) => !ids.includes(id));
}

/** The site only offers pages that the agent may read, so the state is known. */
export const knownFromOffer = (page: OfferedKnowledgePage): KnowledgePage => ({ ...page, state: 'counts' });

export const knowledgePlaceTag = ({ place }: OfferedKnowledgePage) => place?.name ?? PRIVATE_PLACE_LABEL;

export const knowledgeTitle = ({ title }: OfferedKnowledgePage) => title || UNTITLED_PAGE_TITLE;
