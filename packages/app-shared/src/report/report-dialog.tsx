/*
 * Shows a form for a reason and an optional note, and replaces it with the response once the
 * report is sent. `useContentReport` owns the draft, the phase and the message, while the
 * component only renders them and passes input back. A failed attempt leaves the form in place
 * with its message below the fields, so the person can send the same draft again.
 */
import { BLOCK_AFTER_REPORT_WORDS } from '@velmora/core/conversation/blocks/person-block-words';
import { noteCount, REPORT_NOTE_LIMIT } from '@velmora/core/report/report-note';
import { isReportReason, REPORT_REASONS } from '@velmora/core/report/report-reasons';
import { REPORT_WORDS } from '@velmora/core/report/report-words';
import type { SendContentReport } from '@velmora/hooks/report/content-report';
import { useContentReport } from '@velmora/hooks/report/use-content-report';
import { bringIntoView } from '@velmora/ui/form/bring-into-view';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { RadioGroup } from '@velmora/ui/form/choices/radio-group';
import { StatusText } from '@velmora/ui/form/status-text';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useId } from 'react';

/**
 * The dialog does not close itself after a success: the host unmounts it in response to `onClose`.
 */
export interface ReportDialogProps {
  /**
   * Besides being the heading, it goes to `useContentReport`, so that a failure after closing can
   * name the report it belongs to.
   */
  title: string;
  /** Sends the report. */
  send: SendContentReport;
  onClose: () => void;
  /** Only given if the author can be blocked. */
  onBlock?: () => void;
}

/** Reports content of somebody else, and shows the site's response. Mount a new dialog for each report. */
export function ReportDialog({ title, send, onClose, onBlock }: ReportDialogProps) {
  // `words` has two roles: in the phase `done` it is the response, and in the form it is an error,
  // or null if there is none.
  const { draft, phase, words, setReason, setNote, submit } = useContentReport(title, send);
  // Ties the label to the text box by a generated id, so two dialogs on a page cannot clash.
  const noteId = useId();

  // This branch leaves out the form entirely, so a report that was received cannot be sent a
  // second time from here.
  if (phase === 'done') {
    return (
      <ModalShell
        title={title}
        onClose={onClose}
        footer={
          <>
            {onBlock && (
              // With its own key, this button does not take over the element and the focus of 「送出檢舉」.
              <Button key="block" variant="quiet" onClick={onBlock}>
                {BLOCK_AFTER_REPORT_WORDS}
              </Button>
            )}
            <Button onClick={onClose}>{REPORT_WORDS.close}</Button>
          </>
        }
      >
        <p role="status">{words}</p>
      </ModalShell>
    );
  }

  // Blocks the button against a second request and also tells the `ModalShell` that a request is
  // running.
  const isSending = phase === 'sending';
  return (
    <ModalShell
      title={title}
      onClose={onClose}
      saving={isSending}
      bodyClass="flex flex-col gap-4 p-4"
      footer={
        <Button disabled={draft.reason === null || isSending} onClick={() => void submit()}>
          {isSending ? REPORT_WORDS.sending : REPORT_WORDS.send}
        </Button>
      }
    >
      <Label label={REPORT_WORDS.reasonHeading}>
        <RadioGroup
          aria-label={REPORT_WORDS.reasonHeading}
          value={draft.reason ?? ''}
          onValueChange={(value) => isReportReason(value) && setReason(value)}
          options={REPORT_REASONS}
        />
      </Label>
      <Label label={REPORT_WORDS.noteLabel} htmlFor={noteId}>
        <Textarea id={noteId} rows={3} maxLength={REPORT_NOTE_LIMIT} value={draft.note} onChange={setNote} />
        <p className="text-right text-xs text-muted">{noteCount(draft.note)}</p>
      </Label>
      {words !== null && (
        <StatusText ref={bringIntoView} tone="error" role="alert">
          {words}
        </StatusText>
      )}
    </ModalShell>
  );
}
