import type { BoardView } from '../../table-view/table-view';

/** By a view's id, the picks that make its cards' titles. The site writes the titles, so new picks need a new read. */
export type TitleLooks = ReadonlyMap<string, string>;

export const titleLooksOf = (views: readonly Pick<BoardView, 'id' | 'board_title_picks'>[]): TitleLooks =>
  new Map(views.map(({ id, board_title_picks: picks }) => [id, picks.join()]));

/** A view that is new to the list counts too: the cards in hand have no title in it. */
export const aViewRetitledItsCards = (before: TitleLooks, now: TitleLooks): boolean =>
  [...now].some(([id, look]) => before.get(id) !== look);
