/** 圖像編輯器 */
export function ImageEditor() {
  return null;
}
