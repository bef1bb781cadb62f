import {
  createPendingChildBlocks,
  PENDING_CHILD_BLOCKS_KEY,
} from '../../document/child-blocks/pending-child-blocks';

/** The queue that all apps of this window share. It is in session storage, so that it is kept after a reload. */
export const windowChildBlocks = createPendingChildBlocks({
  read: () => sessionStorage.getItem(PENDING_CHILD_BLOCKS_KEY),
  write: (text) => sessionStorage.setItem(PENDING_CHILD_BLOCKS_KEY, text),
});
