import { HistoryDialog } from '@velmora/app-shared/history/history-dialog';
import type { PanedTab } from '@velmora/core/ai-agent/settings-panes';
import type { WholeHistoryRecord } from '@velmora/core/history/history-record';
import { HISTORY_TITLE } from '@velmora/core/history/history-rules';
import { subjectRow } from '@velmora/core/ai-agent/settings/lists/row-subject';
import type { RowTypes } from '@velmora/hooks/ai-agent/settings/forms/row-panel-store';
import type { RowBinding } from '@velmora/hooks/ai-agent/settings/forms/use-row-form';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { useState, type ReactNode } from 'react';
import { useStore } from 'zustand';

export interface RowHistoryProps<T extends RowTypes, List extends PanedTab> {
  binding: RowBinding<T, List>;
  /** The address of the row on the site. */
  basePath: string;
  testPrefix: string;
  /**
   * Reads the row after a restore, because the response to that does not contain it. Returns null if the row cannot be
   * read.
   */
  readBack(): Promise<T['row'] | null>;
  /** Says that the row was restored but could not be read. */
  unreadLine: string;
  renderRecord(record: WholeHistoryRecord): ReactNode;
  onOpenChange?(open: boolean): void;
}

/** The 版本紀錄 button of the open row, and its dialog. It needs a new key for each row. */
export function RowHistory<T extends RowTypes, List extends PanedTab>({
  binding: { subject, panel, reports },
  basePath,
  testPrefix,
  readBack,
  unreadLine,
  renderRecord,
  onOpenChange,
}: RowHistoryProps<T, List>) {
  const dirty = useStore(panel, (state) => state.dirty);
  const [isOpen, setOpen] = useState(false);
  const [isUnread, setUnread] = useState(false);

  function show(open: boolean): void {
    setOpen(open);
    onOpenChange?.(open);
  }

  async function showRestored(): Promise<void> {
    setUnread(false);
    const showRow = panel.getState().restoring(reports);
    const row = await readBack();
    if (row) showRow(row);
    else setUnread(true);
  }

  return (
    <>
      <Button variant="quiet" size="toolbar" data-test={`${testPrefix}-history`} onClick={() => show(true)}>
        {HISTORY_TITLE}
      </Button>
      {isOpen && (
        <HistoryDialog
          basePath={basePath}
          canRestore={subjectRow(subject)?.can_edit}
          dirty={dirty}
          onRestored={() => void showRestored()}
          onClose={() => show(false)}
          renderRecord={(record) => (
            <>
              {isUnread && (
                <StatusText
                  tone="error"
                  role="alert"
                  data-test={`${testPrefix}-history-reload-error`}
                  className="mb-3"
                >
                  {unreadLine}
                </StatusText>
              )}
              {renderRecord(record)}
            </>
          )}
        />
      )}
    </>
  );
}
