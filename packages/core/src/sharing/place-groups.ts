/** Stands under the heading of a sidebar's group that holds nothing. */
export const PLACE_GROUP_EMPTY_WORDS = '（沒有）';
