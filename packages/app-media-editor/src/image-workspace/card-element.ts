/** The prefix of the ids of the cards' elements. It is followed by the id of the card. */
export const CARD_ELEMENT_PREFIX = 'workspace-';
