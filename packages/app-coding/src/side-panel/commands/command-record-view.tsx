/*
 * Opens one command record in a modal window. The copy of the record from the list supplies the
 * title at once and the id for reading the whole record. The body shows that record, an error, a
 * note that a connection is needed, or a spinner. What was read is combined with the list's copy
 * before it is drawn, so the window can agree with the row about a command that has since ended.
 */
import {
  COMMAND_RECORD_WORDS as WORDS,
  commandRecordTime,
  commandRecordTitle,
  noOutputWords,
  outputCutWords,
  recordWindowStateWords,
} from '@velmora/core/coding/command-record-words';
import type { CommandRecord, WholeCommandRecord } from '@velmora/core/coding/command-records';
import { wholeRecordAsListed } from '@velmora/core/coding/command-rows';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { NEEDS_CONNECTION_TO_VIEW_WORDS } from '@velmora/core/platform/offline-words';
import { useCommandRecord } from '@velmora/hooks/coding/commands/use-command-record';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { OutputBox } from '@velmora/ui/status/output-box';
import { Spinner } from '@velmora/ui/status/spinner';
import type { ReactNode } from 'react';
import { useClock } from './use-clock';

export interface CommandRecordViewProps {
  conversationId: string;
  /** The record from the list, without its output. */
  record: CommandRecord;
  onClose(): void;
}

/** The window with one Command Record. */
export function CommandRecordView({ conversationId, record, onClose }: CommandRecordViewProps) {
  const { data, isError, needsConnection } = useCommandRecord(conversationId, record.id);

  // Data is tested first, so a record that has been read stays visible even when isError or
  // needsConnection is set as well. The spinner is left for the case where none of the three
  // holds.
  function body() {
    if (data) return <WholeRecord record={wholeRecordAsListed(data, record)} />;
    if (isError) return <StatusText tone="error">{WORDS.readFailed}</StatusText>;
    if (needsConnection) return <StatusText>{NEEDS_CONNECTION_TO_VIEW_WORDS}</StatusText>;
    return (
      <div role="status" aria-label="載入中" className="flex justify-center py-6">
        <Spinner size="5" tone="quiet" />
      </div>
    );
  }

  return (
    <ModalShell
      title={commandRecordTitle(record.command)}
      widthClass="max-w-3xl"
      closesOnBackdrop
      onClose={onClose}
    >
      <div data-test="command-record-view" className="flex flex-col gap-4">
        {body()}
      </div>
    </ModalShell>
  );
}

/**
 * The command, folder and reason go through toVisibleText, so a character such as U+202E appears
 * as [U+202E] and cannot reorder what is read. The end time and the reason have no row when they
 * are empty.
 */
function WholeRecord({ record }: { record: WholeCommandRecord }) {
  const { state, exit_code: exitCode, started_at: startedAt, ended_at: endedAt } = record;
  // Only a running command needs the ticking clock, because its elapsed time grows.
  const nowMs = useClock(state === 'running');

  return (
    <>
      <OutputBox data-test="command-record-command">{toVisibleText(record.command)}</OutputBox>
      <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-4 gap-y-1.5">
        <Fact label={WORDS.folder}>
          <span className="font-mono">{toVisibleText(record.folder)}</span>
        </Fact>
        <Fact label={WORDS.startedAt}>{commandRecordTime(startedAt)}</Fact>
        {endedAt && <Fact label={WORDS.endedAt}>{commandRecordTime(endedAt)}</Fact>}
        <Fact label={WORDS.state}>{recordWindowStateWords(state, exitCode, startedAt, nowMs)}</Fact>
        {record.reason && <Fact label={WORDS.reason}>{toVisibleText(record.reason)}</Fact>}
      </dl>
      <Label label={WORDS.output}>
        {record.kind === 'background' && <StatusText size="xs">{WORDS.backgroundOutput}</StatusText>}
        {record.output ? (
          <OutputBox data-test="command-record-output">{record.output}</OutputBox>
        ) : (
          <StatusText>{noOutputWords(state)}</StatusText>
        )}
        {record.output_cut && <StatusText size="xs">{outputCutWords(record.kind)}</StatusText>}
      </Label>
    </>
  );
}

/**
 * The fragment makes dt and dd direct children of the two-column grid. A wrapper element would put
 * both into one cell.
 */
function Fact({ label, children }: { label: string; children: ReactNode }) {
  return (
    <>
      <dt className="text-muted">{label}</dt>
      <dd className="wrap-anywhere">{children}</dd>
    </>
  );
}
