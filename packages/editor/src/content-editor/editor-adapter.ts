import type { BodyUpload, UploadWatch } from '@velmora/core/media-editor/asset/asset-uploads';

/**
 * Every outside call of an editor, handed to it by its host: the editor makes no request of its own. Each one
 * rejects when it fails, with words that `uploadRefusalWords` finds when a person should read them.
 */
export interface EditorAdapter {
  /** Resolves to the stored picture's address. The file is never HEIC. */
  uploadImage(file: File, watch?: UploadWatch): Promise<string>;
  uploadFile(file: File, watch?: UploadWatch): Promise<StoredFile>;
  /** Has the site copy a picture from another host, and resolves to the copy's address. */
  importImageFromUrl(address: string): Promise<string>;
  importFileFromUrl(address: string): Promise<{ url: string }>;
  fetchBookmarkPreview(address: string): Promise<BookmarkPreview>;
}

/** An upload whose size may be unknown. */
export type StoredFile = Omit<BodyUpload, 'size'> & { size: number | null };

export interface BookmarkPreview {
  url: string;
  title?: string | null;
  description?: string | null;
  image?: string | null;
  site?: string | null;
}

/** A file that a host's own picker has already stored, or failed to store. */
export type PickedEntry =
  | { kind: 'picture'; src: string }
  | { kind: 'file'; file: StoredFile }
  | { kind: 'failed'; name: string; words?: string | null };

/** Shows a notice to the person. */
export type Tell = (title: string, description: string) => void;
