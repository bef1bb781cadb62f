import type { EditFile } from './edit-file-endpoints';
import type { EditorData } from './layer';

/** A saved version of a design. */
export interface EditFileVersion {
  id: string;
  created_at: string;
}

/**
 * The two canvases between which the person must choose: an unsaved one on this device, and a newer one at the site.
 */
export interface DraftQuestion {
  /** Null if it is the canvas in the editor, which may still change while the question opens. */
  draft: EditorData | null;
  site: Pick<EditFile, 'id' | 'versions' | 'current_version_id'> & { editor_data: EditorData };
}
