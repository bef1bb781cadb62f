/**
 * Marks an editor while a block is still being added to it, such as an upload or the preview of a link, a 圖片 field
 * while its pictures are being added, and 匯入資料 while a chosen file is not imported yet.
 */
export const AWAITS_BLOCKS = 'data-awaits-blocks';

/** Whether a block, a picture or a chosen file would be lost if this part of the page was closed now. */
export const awaitsBlocks = (part: ParentNode | null | undefined): boolean =>
  Boolean(part?.querySelector(`[${AWAITS_BLOCKS}]`));
