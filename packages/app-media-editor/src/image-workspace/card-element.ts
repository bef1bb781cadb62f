/** The beginning of the id of a card's element. The id of the card follows. */
export const CARD_ELEMENT_PREFIX = 'workspace-';
