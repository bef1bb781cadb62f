import { randomUUID } from 'node:crypto';
import type { Table } from './table';

declare module './feature' {
  interface SiteRows {
    storedFiles: StoredFile;
  }
}

export interface StoredFile {
  id: string;
  name: string;
  /** The media type. */
  type: string;
  size: number;
}

/** The bytes of uploads and seeds. A feature's rows name a file by its id. */
export interface FileStore {
  /** With the id of a stored file, it replaces that file. */
  put(content: Uint8Array | string, about: { name: string; type: string; id?: string }): StoredFile;
  get(id: string): StoredFile | undefined;
  bytes(id: string): Buffer | undefined;
  remove(id: string): void;
  /** An address that needs no sign-in, as a picture or a player needs it. Only its random id guards it. */
  urlOf(id: string): string;
}

/** Stores the bytes of files: in a `Map`, or in the data folder. */
export interface ByteStore {
  get(id: string): Buffer | undefined;
  set(id: string, bytes: Buffer): unknown;
  delete(id: string): unknown;
}

export const STORED_FILES_PATH = '/media/files';

export function createFileStore(table: Table<StoredFile>, store: ByteStore, address: string): FileStore {
  return {
    put(content, { name, type, id = randomUUID() }) {
      const bytes = Buffer.from(content);
      store.set(id, bytes);
      return table.put({ id, name, type, size: bytes.length });
    },
    get: (id) => table.get(id),
    bytes: (id) => table.get(id) && store.get(id),
    remove(id) {
      if (table.remove(id)) store.delete(id);
    },
    urlOf: (id) =>
      `${address}${STORED_FILES_PATH}/${encodeURIComponent(id)}/${encodeURIComponent(table.get(id)?.name || 'file')}`,
  };
}
