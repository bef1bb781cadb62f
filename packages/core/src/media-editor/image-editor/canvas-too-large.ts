/** The browser cannot draw a picture of this size. The message is meant for the person. */
export class CanvasTooLarge extends Error {
  override message = '畫布太大，無法輸出成圖片。請先縮小畫布。';
}
