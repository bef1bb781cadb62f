import { createMediaEditorPageHolder } from '@velmora/hooks/media-editor/frame/page-stores';
import { oncePerPage } from '@velmora/sync/web/once-per-page';

/** Its stores outlive a visit, so that a make that runs goes on while another app is open. */
export const webMediaEditorPageHolder = oncePerPage(() =>
  createMediaEditorPageHolder({ withFiles: true, page: window }),
);
