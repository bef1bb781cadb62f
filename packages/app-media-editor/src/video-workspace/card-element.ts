/** The beginning of the id of a card's element. The id of the card follows. */
export const VIDEO_CARD_ELEMENT_PREFIX = 'video-workspace-';
