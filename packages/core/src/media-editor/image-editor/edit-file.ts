import type { EditFile } from './edit-file-endpoints';
import type { EditorData } from './layer';

/** One save of a design. */
export interface EditFileVersion {
  id: string;
  created_at: string;
}

/** Asked when unsaved work from this device meets a newer version on the site. */
export interface DraftQuestion {
  draft: EditorData;
  site: Pick<EditFile, 'id' | 'versions' | 'current_version_id'> & { editor_data: EditorData };
}
