/** With the id of a card behind it, the id of the card's element. */
export const VIDEO_CARD_ELEMENT_PREFIX = 'video-workspace-';
