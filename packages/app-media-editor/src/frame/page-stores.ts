import { createMediaEditorPageHolder } from '@velmora/hooks/media-editor/frame/page-stores';
import { oncePerPage } from '@velmora/sync/web/once-per-page';

/** The stores are kept when the app is left, so that generating continues while another app is open. */
export const webMediaEditorPageHolder = oncePerPage(() => createMediaEditorPageHolder({ withFiles: true }));
