import { createMediaEditorPageHolder } from '@velmora/hooks/media-editor/frame/page-stores';
import { oncePerPage } from '@velmora/sync/web/once-per-page';

/** The app's stores outlive a visit, so that pictures and clips are still made while another app is open. */
export const webMediaEditorPageHolder = oncePerPage(() => createMediaEditorPageHolder({ withFiles: true }));
