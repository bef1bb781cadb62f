/** 圖像工作台 */
export function ImageWorkspace() {
  return null;
}
