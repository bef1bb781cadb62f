/** 資源 */
export function AssetTab() {
  return null;
}
