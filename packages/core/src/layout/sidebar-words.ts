/**
 * Texts for changing a sidebar's width, restoring it with a double click, and collapsing or
 * expanding it.
 */
export const SIDEBAR_WORDS = {
  resize: '調整側邊欄寬度',
  resizeTip: '拖曳調整寬度，雙擊還原',
  collapse: '收合側邊欄',
  expand: '展開側邊欄',
} as const;
