/** 影像工作台 */
export function VideoWorkspace() {
  return null;
}
