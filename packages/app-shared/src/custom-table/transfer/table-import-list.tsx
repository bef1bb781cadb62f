/*
 * Lists the recent imports of a table and tells the parent when one of them has ended. Each loaded
 * list is reduced to a string with the start times of the imports that are no longer busy.
 * `useEndedImports` compares that string with the last known one and calls `onEnded` if it
 * differs, which the parent can use to read other data again.
 */
import { cn } from '@velmora/core/look/cn';
import {
  IMPORT_STATUS_WORDS,
  importRunCountsLine,
  importRunIsBusy,
  importRunWhen,
  importWarningLine,
} from '@velmora/core/custom-table/transfer/import-run';
import type { ImportRun } from '@velmora/core/custom-table/transfer/transfer-endpoints';
import { TRANSFER_WORDS } from '@velmora/core/custom-table/transfer/transfer-words';
import { rowsOf } from '@velmora/core/async/read';
import { useRecentImports } from '@velmora/hooks/custom-table/transfer/use-recent-imports';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { StatusText } from '@velmora/ui/form/status-text';
import { ReadLine } from '@velmora/ui/status/read-line';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { useEffect, useRef } from 'react';

/** A file can have thousands of mistakes, so only the first ones are listed. */
const MOST_WARNINGS = 50;

interface TableImportListProps {
  tableId: string;
  /** Whether this tab is open. */
  active: boolean;
  refreshKey: number;
  /** Called when an import has ended since the list was first read. */
  onEnded: () => void;
}

/** The 最近的匯入 list. */
export function TableImportList({ tableId, active, refreshKey, onEnded }: TableImportListProps) {
  const read = useRecentImports(tableId, active, refreshKey);
  const runs = rowsOf(read);
  // An import may end after one that was started later.
  const ended = runs.flatMap((run) => (importRunIsBusy(run) ? [] : run.created_at)).join();
  // While the list is not loaded, `runs` may be empty without meaning that no import has ended.
  // Passing undefined keeps the two apart. If A is running and B has ended, the string holds B's
  // time; once A ends it holds both, so the change is noticed although B is the newer one.
  useEndedImports(read.state === 'loaded' ? ended : undefined, onEnded);
  return (
    <section className="flex flex-col gap-3">
      <FormPaneTitle>{TRANSFER_WORDS.recentTitle}</FormPaneTitle>
      <ReadLine read={read} none={TRANSFER_WORDS.noImports} reading={TRANSFER_WORDS.reading} />
      {runs.length > 0 && (
        <ul className="flex flex-col gap-2">
          {runs.map((run, at) => (
            <ImportRunItem key={at} run={run} />
          ))}
        </ul>
      )}
    </section>
  );
}

/** `ended` tells which imports have ended. It is undefined while that is not known. */
function useEndedImports(ended: string | undefined, onEnded: () => void): void {
  // A ref and not state, since remembering the string does not have to render anything.
  const known = useRef(ended);
  // Lets the effect call the current callback without having it as a dependency, so a new function
  // on a render does not run the effect again.
  const latest = useLatest(onEnded);
  useEffect(() => {
    // An unknown list leaves `known` as it is, so an import that ends during a reload is still
    // noticed afterwards.
    if (ended === undefined || ended === known.current) return;
    // The first loaded list is only remembered. Imports that had ended before the tab was opened
    // are not news. An empty string is a known value: going from '' to one time does call
    // `onEnded`.
    if (known.current !== undefined) latest.read()();
    known.current = ended;
  }, [ended, latest]);
}

/**
 * The counts are left out while the import is busy. A status without words is shown as it came. Of
 * 53 warnings the first 50 are listed, and a last line tells that there are 3 more.
 */
function ImportRunItem({ run }: { run: ImportRun }) {
  const { status, user, failure_reason: reason, warnings } = run;
  const isBusy = importRunIsBusy(run);
  return (
    <li
      className={cn(
        'flex flex-col gap-1 rounded-lg border px-3 py-2 text-sm',
        isBusy ? 'border-primary bg-primary-wash' : 'border-line bg-surface-2',
      )}
    >
      <p className="flex flex-wrap items-baseline gap-x-2">
        <span className="font-semibold">{IMPORT_STATUS_WORDS[status] ?? status}</span>
        <span className="text-xs text-muted">
          {user && `${user.name} · `}
          {importRunWhen(run)}
        </span>
      </p>
      {!isBusy && <p>{importRunCountsLine(run)}</p>}
      {reason && <StatusText tone="error">{reason}</StatusText>}
      {warnings.length > 0 && (
        <ul className="text-xs text-muted">
          {warnings.slice(0, MOST_WARNINGS).map((warning, at) => (
            <li key={at}>{importWarningLine(warning)}</li>
          ))}
          {warnings.length > MOST_WARNINGS && <li>…還有 {warnings.length - MOST_WARNINGS} 種警告</li>}
        </ul>
      )}
    </li>
  );
}
