import { movedItems } from '../../../drag/drag-list';

type Ids = readonly string[];

export function withKnowledgeAdded(ids: Ids, id: string, most: number): Ids {
  return ids.includes(id) || ids.length >= most ? ids : [...ids, id];
}

export function withKnowledgeRemoved(ids: Ids, id: string): Ids {
  return ids.filter((each) => each !== id);
}

/**
 * `from` and `to` count only the rows on the screen. An id without a row, such as that of a deleted page, keeps its
 * place.
 */
export function withKnowledgeRowMoved(ids: Ids, drawnIds: Ids, from: number, to: number): Ids {
  const moved = movedItems(drawnIds, from, to);
  return moved ? ids.map((id) => (drawnIds.includes(id) ? (moved.shift() ?? id) : id)) : ids;
}
