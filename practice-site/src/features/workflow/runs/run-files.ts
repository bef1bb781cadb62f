/*
 * Keeps the files that runs make and clears them away with old runs. A stored file and its row
 * share one id, and the row links the file to its run.
 */
import { formatFileSize } from '@velmora/core/media-file/file-words';
import type { RunFile } from '@velmora/core/workflow/run/run-files';
import type { StoredFile } from '../../../kit/file-store';
import type { Site } from '../../../kit/site';
import { NodeFailure } from './node-work';

/** A file that a run made. Its id is that of the stored file. */
export interface RunFileRow {
  id: string;
  runId: string;
}

const MOST_BYTES = 20 * 1024 * 1024;

export function keepRunFile(
  { files, tables }: Site,
  runId: string,
  content: Uint8Array | string,
  about: Pick<StoredFile, 'name' | 'type'>,
): RunFile & Record<string, unknown> {
  // Checked before anything is stored, so a file that is too large leaves no trace.
  if (content.length > MOST_BYTES) throw new NodeFailure('這個檔案太大了，最多 20 MB。');
  const { id, name, type, size } = files.put(content, about);
  tables.workflowRunFiles.put({ id, runId });
  return {
    id,
    fileName: name,
    mimeType: type,
    fileExtension: name.slice(name.lastIndexOf('.') + 1),
    fileSize: formatFileSize(size),
    bytes: size,
  };
}

/** Deletes each run that is older than the days for which its project keeps runs. */
export function deleteOldRuns(site: Site, keepDaysOf: (workflowId: string) => number): void {
  const { tables, files } = site;
  for (const { id, workflowId, createdAt } of tables.workflowRuns.all()) {
    // With 7 days to keep, a run goes once it is 604,800,000 ms old; exactly that age is already
    // enough.
    if (site.now() - Date.parse(createdAt) < keepDaysOf(workflowId) * 24 * 60 * 60 * 1000) continue;
    // The rows are the way to find a run's files, so each file is removed together with its row.
    for (const file of tables.workflowRunFiles.where({ runId: id })) {
      files.remove(file.id);
      tables.workflowRunFiles.remove(file.id);
    }
    tables.workflowRunTurns.removeWhere({ runId: id });
    tables.workflowRuns.remove(id);
  }
}
