import type { KnowledgePage } from './knowledge-pages';

export { usedShareBarOf as knowledgeBarOf } from '../../../settings/used-share-bar';

export interface KnowledgePlacement {
  /** The pages that the prompt contains in full. */
  placed: string[];
  /** The pages that the agent reads only when it needs them. */
  later: string[];
  used: number;
}

export interface KnowledgePaneRow {
  page: KnowledgePage;
  shown: 'placed' | 'later' | Exclude<KnowledgePage['state'], 'counts'>;
}

/** Follows the site's rule. A page that does not fit is skipped, because a smaller one after it may still fit. */
export function knowledgePlacement(pages: readonly KnowledgePage[], budget: number): KnowledgePlacement {
  const placement: KnowledgePlacement = { placed: [], later: [], used: 0 };
  for (const { id, state, estimated_tokens } of pages) {
    if (state !== 'counts') continue;
    const used = placement.used + (estimated_tokens ?? 0);
    if (used > budget) {
      placement.later.push(id);
    } else {
      placement.placed.push(id);
      placement.used = used;
    }
  }
  return placement;
}

/**
 * `known` is the saved pages followed by those added since. If an id occurs twice, the later entry is used. The form
 * must keep the added pages as long as its draft, because an id that is not in `known` gets no row and could not be
 * removed.
 */
export function knowledgePaneRows(
  ids: readonly string[],
  known: readonly KnowledgePage[],
  budget: number,
): { rows: KnowledgePaneRow[]; used: number } {
  const byId = new Map(known.map((page) => [page.id, page]));
  const pages = ids.flatMap((id) => byId.get(id) ?? []);
  const { placed, used } = knowledgePlacement(pages, budget);
  const rows = pages.map((page): KnowledgePaneRow => {
    if (page.state !== 'counts') return { page, shown: page.state };
    return { page, shown: placed.includes(page.id) ? 'placed' : 'later' };
  });
  return { rows, used };
}
