import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import { oncePerPage } from '@velmora/sync/web/once-per-page';

/**
 * Shared by all that saves rows: a box may be gone while its last save is under way, and the next box or the grid must
 * not overtake that.
 */
export const rowWritesInTurnOf = oncePerPage(() => createOneAfterAnother<string>());
