import { formatFileSize } from '../../media-file/file-words';
import { ownValue } from '../../value/own-value';
import type { RunItem } from './run-record';

/** A file that rides beside an item. Its bytes stay with the run. */
export interface RunFile {
  id: string;
  fileName: string;
  mimeType: string;
  fileExtension: string;
  fileType?: string;
  /** The size in the words of the site. */
  fileSize: string;
  bytes: number;
}

/** The files of one item by File Key. */
export type RunFiles = Readonly<Record<string, RunFile>>;

/** The files of one line: one place for each item, which is null for an item without files. */
export type LineFiles = readonly (RunFiles | null)[];

export interface OpenedItems {
  /** The `json` of each item, one list for each line. There is always a first line. */
  lines: readonly (readonly unknown[])[];
  files: readonly LineFiles[];
}

export const NO_ITEMS: OpenedItems = { lines: [[]], files: [[]] };

/** Sorts the items of a pass by their lines. */
export function itemsByLine(items: readonly RunItem[]): OpenedItems {
  if (items.length === 0) return NO_ITEMS;
  const lineCount = items.reduce((most, { line }) => Math.max(most, line), 0) + 1;
  const byLine = Array.from({ length: lineCount }, (_, at) => items.filter(({ line }) => line === at));
  return {
    lines: byLine.map((line) => line.map(({ json }) => json)),
    files: byLine.map((line) => line.map(({ binary }) => runFilesIn(binary))),
  };
}

/** The items of a pass as one list, whatever line they came by. */
export const itemsAsOneLine = (items: readonly RunItem[]): OpenedItems =>
  itemsByLine(items.map((item) => ({ ...item, line: 0 })));

export const hasFiles = (files: readonly LineFiles[]): boolean =>
  files.some((line) => line.some((item) => item !== null));

export interface RunFileSection {
  /** The place of the item in its line, counted from 1. */
  number: number;
  label: string;
  files: readonly RunFileLine[];
}

export interface RunFileLine extends Pick<RunFile, 'id' | 'fileName' | 'mimeType'> {
  /** The File Key. */
  key: string;
  size: string;
}

export const itemFilesLabel = (number: number): string => `第 ${number} 筆`;

/** What the view of the files lists: one section for each item that has any. */
export function fileRowsOf(lineFiles: LineFiles): RunFileSection[] {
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

/** The files of one item as the engine wrote them, or null for an item without files. */
export function runFilesIn(binary: unknown): RunFiles | null {
  const files = Object.entries(Object(binary) as object).map(
    ([key, entry]) => [key, detailsOf(entry)] as const,
  );
  return files.length > 0 ? Object.fromEntries(files) : null;
}

/** Reads a file as the engine wrote it. What has another type than expected reads as empty. */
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
