import { formatFileSize } from '../../media-file/file-words';
import { ownValue } from '../../value/own-value';
import type { RunItem } from './run-record';

/** A file that belongs to an item. Its content is stored with the run. */
export interface RunFile {
  id: string;
  fileName: string;
  mimeType: string;
  fileExtension: string;
  fileType?: string;
  /** The size as a text from the site. */
  fileSize: string;
  bytes: number;
}

/** The files of an item by their key. */
export type RunFiles = Readonly<Record<string, RunFile>>;

/** The files of each item in a list. Null for an item without files. */
export type FilesByItem = readonly (RunFiles | null)[];

export interface OpenedItems {
  /** The `json` of the items, with one list for each output. There is at least one list. */
  itemLists: readonly (readonly unknown[])[];
  files: readonly FilesByItem[];
}

export const NO_ITEMS: OpenedItems = { itemLists: [[]], files: [[]] };

/** Groups the items of a pass by their outputs. */
export function itemsByOutput(items: readonly RunItem[]): OpenedItems {
  if (items.length === 0) return NO_ITEMS;
  const outputCount = items.reduce((most, { line }) => Math.max(most, line), 0) + 1;
  const byOutput = Array.from({ length: outputCount }, (_, at) => items.filter(({ line }) => line === at));
  return {
    itemLists: byOutput.map((own) => own.map(({ json }) => json)),
    files: byOutput.map((own) => own.map(({ binary }) => runFilesIn(binary))),
  };
}

/** All items of a pass in a single list. */
export const itemsAsOneList = (items: readonly RunItem[]): OpenedItems =>
  itemsByOutput(items.map((item) => ({ ...item, line: 0 })));

export const hasFiles = (files: readonly FilesByItem[]): boolean =>
  files.some((list) => list.some((item) => item !== null));

export interface RunFileSection {
  /** The number of the item in its list, counted from 1. */
  number: number;
  label: string;
  files: readonly RunFileLine[];
}

export interface RunFileLine extends Pick<RunFile, 'id' | 'fileName' | 'mimeType'> {
  /** The key of the file in its item. */
  key: string;
  size: string;
}

const itemFilesLabel = (number: number): string => `第 ${number} 筆`;

/** The sections in the view of files: one for each item with files. */
export function fileSectionsOf(filesByItem: FilesByItem): RunFileSection[] {
  return filesByItem.flatMap((files, at) => {
    if (!files) return [];
    const lines = Object.entries(files).map(([key, { id, fileName, mimeType, bytes }]) => ({
      key,
      id,
      fileName,
      mimeType,
      size: formatFileSize(bytes),
    }));
    return [{ number: at + 1, label: itemFilesLabel(at + 1), files: lines }];
  });
}

/**
 * The sections with at most `most` files altogether. The files after these are left out, and so are sections without
 * any file.
 */
export function firstFilesOf(sections: readonly RunFileSection[], most: number): RunFileSection[] {
  let left = most;
  return sections.flatMap((section) => {
    const files = section.files.slice(0, left);
    left -= files.length;
    return files.length > 0 ? [{ ...section, files }] : [];
  });
}

/** Reads the files of an item. Null if it has none. */
export function runFilesIn(binary: unknown): RunFiles | null {
  const files = Object.entries(Object(binary) as object).map(
    ([key, entry]) => [key, detailsOf(entry)] as const,
  );
  return files.length > 0 ? Object.fromEntries(files) : null;
}

/** Reads the data of a file. Values of a wrong type become empty. */
export function detailsOf(entry: unknown): RunFile {
  const held = Object(entry) as Readonly<Record<string, unknown>>;
  const text = (key: string) => {
    const value = ownValue(held, key);
    return typeof value === 'string' ? value : '';
  };
  const id = ownValue(held, 'id');
  const bytes = ownValue(held, 'bytes');
  const fileType = text('fileType');
  return {
    id: typeof id === 'number' ? String(id) : text('id'),
    fileName: text('fileName'),
    mimeType: text('mimeType'),
    fileExtension: text('fileExtension'),
    ...(fileType && { fileType }),
    fileSize: text('fileSize'),
    bytes: typeof bytes === 'number' ? bytes : 0,
  };
}
