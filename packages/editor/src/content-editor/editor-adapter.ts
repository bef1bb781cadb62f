import type { BodyUpload, UploadWatch } from '@velmora/core/media-editor/asset/asset-uploads';

/**
 * The requests that an editor needs. Its host provides them, because the editor sends none by itself. Each one
 * rejects if it fails. If the person should read the reason, `uploadRefusalWords` finds it in the error.
 */
export interface EditorAdapter {
  /** Resolves to the address of the stored picture. The file is never in HEIC format. */
  uploadImage(file: File, watch?: UploadWatch): Promise<string>;
  uploadFile(file: File, watch?: UploadWatch): Promise<StoredFile>;
  /** Makes the site copy a picture from another host, and resolves to the copy's address. */
  importImageFromUrl(address: string): Promise<string>;
  importFileFromUrl(address: string): Promise<{ url: string }>;
  fetchBookmarkPreview(address: string): Promise<BookmarkPreview>;
}

/** An uploaded file whose size may be unknown. */
export type StoredFile = Omit<BodyUpload, 'size'> & { size: number | null };

export interface BookmarkPreview {
  url: string;
  title?: string | null;
  description?: string | null;
  image?: string | null;
  site?: string | null;
}

/** A file that the host's own picker has already uploaded, or failed to upload. */
export type PickedEntry =
  | { kind: 'picture'; src: string }
  | { kind: 'file'; file: StoredFile }
  | { kind: 'failed'; name: string; words?: string | null };

/** Shows a notice to the person. */
export type Tell = (title: string, description: string) => void;
