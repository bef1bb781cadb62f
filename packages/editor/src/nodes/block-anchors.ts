export const PAGE_LINK_MARK = 'data-document-page-link';
export const BOOKMARK_MARK = 'data-editor-bookmark';
export const FILE_MARK = 'data-editor-file';

export const PAGE_LINK_ANCHOR = `[${PAGE_LINK_MARK}]`;
export const BOOKMARK_ANCHOR = `[${BOOKMARK_MARK}]`;
export const FILE_ANCHOR = `[${FILE_MARK}]`;
export const SAVING_ANCHOR = 'a[download]';

/** The selectors of anchors that belong to a block. They have no link mark, so there is no link to edit. */
export const BLOCK_ANCHOR = [PAGE_LINK_ANCHOR, BOOKMARK_ANCHOR, FILE_ANCHOR, SAVING_ANCHOR].join(',');

/**
 * The priority of a block's parse rule for its anchor. With the default of 50, the anchor would be read as a link
 * mark.
 */
export const BLOCK_ANCHOR_PRIORITY = 60;
