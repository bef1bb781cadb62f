/**
 * An editor has this attribute while a block is on its way into it, such as an upload or the preview of a link. So does a
 * 圖片 field while pictures are.
 */
export const AWAITS_BLOCKS = 'data-awaits-blocks';

/** Whether a block or a picture would be lost if this part of the page was closed now. */
export const awaitsBlocks = (part: ParentNode | null | undefined): boolean =>
  Boolean(part?.querySelector(`[${AWAITS_BLOCKS}]`));
