/** An editor has this attribute while a block is on its way into it, such as an upload or the preview of a link. */
export const AWAITS_BLOCKS = 'data-awaits-blocks';

/** Whether a block would be lost if this part of the page was closed now. */
export const awaitsBlocks = (part: ParentNode | null | undefined): boolean =>
  Boolean(part?.querySelector(`[${AWAITS_BLOCKS}]`));
