/**
 * Holds the wording for a card's reference pictures, including a count such as `2 / 4`.
 */
export const CARD_PICTURES_LABEL = '參考圖片';
export const CARD_PICTURES_PICK = '選擇圖片';
export const CARD_PICTURES_FULL = '不能再加圖片';
export const REMOVE_CARD_PICTURE = '移除圖片';

export const cardPictureCountLabel = (count: number, most: number) => `${count} / ${most}`;
/** `index` counts from 0. */
export const cardPictureAlt = (index: number) => `${CARD_PICTURES_LABEL} ${index + 1}`;
