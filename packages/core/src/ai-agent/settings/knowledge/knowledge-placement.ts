import type { KnowledgePage } from './knowledge-pages';

export { usedShareBarOf as knowledgeBarOf } from '../../../settings/used-share-bar';

export interface KnowledgePlacement {
  /** The pages that the prompt holds whole. */
  placed: string[];
  /** The pages that the agent reads only when it needs them. */
  later: string[];
  used: number;
}

export interface KnowledgePaneRow {
  page: KnowledgePage;
  shown: 'placed' | 'later' | Exclude<KnowledgePage['state'], 'counts'>;
}

/** The same rule as the site's. A page that does not fit is skipped: a smaller one further down may still fit. */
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
 * `known` is the saved pages followed by those added since; the later entry of an id counts. The form must keep
 * the added pages as long as its draft: an id that is not known gets no row, so it cannot be taken off.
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
