/** 圖像主題 */
export function ThemeTab() {
  return null;
}
