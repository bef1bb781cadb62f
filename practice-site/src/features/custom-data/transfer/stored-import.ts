import type { ImportSettings, ImportWarning } from '@velmora/core/custom-table/transfer/transfer-endpoints';
import type { ViewRef } from '@velmora/core/table-view/view-ref';

declare module '../../../kit/feature' {
  interface SiteRows {
    tableImports: StoredImport;
    /** The files of exports, which are deleted after a while. */
    tableExports: { id: string; madeAt: number };
  }
}

export interface StoredImport {
  id: string;
  tableId: string;
  personId: string;
  /** The view through which the person imports. */
  view: ViewRef | null;
  /** An import that is `checked` but not started yet is in no list. */
  status: 'checked' | 'queued' | 'running' | 'finished' | 'failed';
  /** The stored file, which is deleted once the import has ended. */
  fileId: string;
  settings: ImportSettings | null;
  startedAt: string;
  counts: { rows: number; options: number };
  warnings: ImportWarning[];
  failure: string | null;
}
