/**
 * Marks an editor while a block is still being added to it, such as an upload or the preview of a link, a 圖片 field
 * while its pictures are being added, and 匯入資料 while a chosen file is not imported yet.
 */
export const AWAITS_BLOCKS = 'data-awaits-blocks';

/** Marks a choice that was not added to its list yet, such as a person under 權限管理. The value is its name. */
export const AWAITS_ADDING = 'data-awaits-adding';

/** Whether a block, a picture, a choice or a chosen file would be lost if this part of the page was closed now. */
export const awaitsBlocks = (part: ParentNode | null | undefined): boolean =>
  Boolean(part?.querySelector(`[${AWAITS_BLOCKS}], [${AWAITS_ADDING}]`));

export const nameNotAdded = (part: ParentNode): string | null =>
  part.querySelector(`[${AWAITS_ADDING}]`)?.getAttribute(AWAITS_ADDING) ?? null;
