/** 蒐藏庫 */
export function FavoriteTab() {
  return null;
}
