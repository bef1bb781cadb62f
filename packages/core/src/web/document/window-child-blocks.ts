import {
  createPendingChildBlocks,
  PENDING_CHILD_BLOCKS_KEY,
} from '../../document/child-blocks/pending-child-blocks';

/** The one queue that all apps of this window share. Session storage carries it over a reload. */
export const windowChildBlocks = createPendingChildBlocks({
  read: () => sessionStorage.getItem(PENDING_CHILD_BLOCKS_KEY),
  write: (text) => sessionStorage.setItem(PENDING_CHILD_BLOCKS_KEY, text),
});
