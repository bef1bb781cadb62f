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

/** The files of each item of a line. Null for an item without files. */
export type LineFiles = readonly (RunFiles | null)[];

export interface OpenedItems {
  /** The `json` of the items, with a list for each line. There is at least one line. */
  lines: readonly (readonly unknown[])[];
  files: readonly LineFiles[];
}

export const NO_ITEMS: OpenedItems = { lines: [[]], files: [[]] };

/** Groups the items of a pass by their lines. */
export function itemsByLine(items: readonly RunItem[]): OpenedItems {
  if (items.length === 0) return NO_ITEMS;
  const lineCount = items.reduce((most, { line }) => Math.max(most, line), 0) + 1;
  const byLine = Array.from({ length: lineCount }, (_, at) => items.filter(({ line }) => line === at));
  return {
    lines: byLine.map((line) => line.map(({ json }) => json)),
    files: byLine.map((line) => line.map(({ binary }) => runFilesIn(binary))),
  };
}

/** All items of a pass in a single line. */
export const itemsAsOneLine = (items: readonly RunItem[]): OpenedItems =>
  itemsByLine(items.map((item) => ({ ...item, line: 0 })));

export const hasFiles = (files: readonly LineFiles[]): boolean =>
  files.some((line) => line.some((item) => item !== null));

export interface RunFileSection {
  /** The number of the item in its line, counted from 1. */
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
export function fileSectionsOf(lineFiles: LineFiles): RunFileSection[] {
  return lineFiles.flatMap((files, at) => {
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
