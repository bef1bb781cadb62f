import type { BoardView } from '../../table-view/table-view';

/**
 * For each view id, the fields that make up its card titles. The site writes the titles, so after a change the cards
 * must be read again.
 */
export type TitleLooks = ReadonlyMap<string, string>;

export const titleLooksOf = (views: readonly Pick<BoardView, 'id' | 'board_title_picks'>[]): TitleLooks =>
  new Map(views.map(({ id, board_title_picks: picks }) => [id, picks.join()]));

/** Whether a view's titles changed. A new view counts, because the loaded cards have no title for it. */
export const haveCardTitlesChanged = (before: TitleLooks, now: TitleLooks): boolean =>
  [...now].some(([id, look]) => before.get(id) !== look);
