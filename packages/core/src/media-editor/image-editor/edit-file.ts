import type { EditorData } from './layer';

/** One save of a design. */
export interface EditFileVersion {
  id: string;
  created_at: string;
}

/** Asked when unsaved work from this device meets a newer version on the site. */
export interface DraftQuestion {
  fileId: string;
  draft: EditorData;
  site: { data: EditorData; versions: readonly EditFileVersion[]; currentVersionId: string | null };
}
