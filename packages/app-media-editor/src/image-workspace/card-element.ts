/** With the id of a card behind it, the id of the card's element. */
export const CARD_ELEMENT_PREFIX = 'workspace-';
