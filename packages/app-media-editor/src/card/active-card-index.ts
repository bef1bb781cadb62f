/*
 * Compares the cards found in the document with the middle of the pane that scrolls the first of
 * them.
 */
import { edgesOf, pageScroller, scrollableAncestor } from '@velmora/editor/content-editor/scroll-panes';

/** Returns the index of the card in the middle of the view, or of the nearest one. */
export function activeCardIndex(elementIds: readonly string[]): number {
  const cards = elementIds.flatMap((id, index) => {
    const element = document.getElementById(id);
    return element ? [{ index, element }] : [];
  });
  if (!cards[0]) return 0;

  const view = edgesOf(scrollableAncestor(cards[0].element) ?? pageScroller());
  const middle = (view.top + view.bottom) / 2;
  // A card across the middle gets -1, which beats any real distance. With the middle at 300, a
  // card from 400 to 600 gets 200.
  const distances = cards.map(({ index, element }) => {
    const { top, bottom, height } = element.getBoundingClientRect();
    const holdsMiddle = top <= middle && bottom >= middle;
    return { index, distance: holdsMiddle ? -1 : Math.abs(top + height / 2 - middle) };
  });
  // On a tie the earlier card wins. The index counts ids, including those without an element.
  return distances.reduce((nearest, card) => (card.distance < nearest.distance ? card : nearest)).index;
}
