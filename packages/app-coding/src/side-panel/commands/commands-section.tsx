/*
 * Lists the commands of one conversation and lets a person open a record or stop a running
 * command. useCommandRows supplies the rows, the paging and the stop action, while this component
 * remembers which record is open and which command the stop question is about. A stop goes from
 * the row to the question, and reaches the hook only after confirmation. A refusal comes back as a
 * toast.
 */
import { SidePanelSection } from '@velmora/app-shared/ai-agent/side-panel/side-panel-section';
import { useRefusalToast } from '@velmora/app-shared/toast/use-refusal-toast';
import { COMMAND_RECORD_WORDS as WORDS } from '@velmora/core/coding/command-record-words';
import type { CommandRecord } from '@velmora/core/coding/command-records';
import { ENVIRONMENT_VIEW_WORDS } from '@velmora/core/coding/environment-view-words';
import { localFolderReasonWords } from '@velmora/core/coding/local-folder-words';
import type { BackgroundCommand } from '@velmora/core/platform/local-folder-actions';
import { NEEDS_CONNECTION_TO_VIEW_WORDS } from '@velmora/core/platform/offline-words';
import { failedRead, READING, loadedRead } from '@velmora/core/async/read';
import { SidePanelPartContext } from '@velmora/hooks/ai-agent/chat/side-panel/side-panel-part-context';
import { useCommandRows } from '@velmora/hooks/coding/commands/use-command-rows';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { useContext, useState } from 'react';
import { CommandRecordView } from './command-record-view';
import { CommandRow } from './command-row';

export interface CommandsSectionProps {
  conversationId: string;
  /** The interval in seconds for reading the running Background Commands. Null reads them only once. */
  everySeconds: number | null;
}

/** The 指令 part: the commands of one conversation, newest first. Its React key must be `conversationId`. */
export function CommandsSection({ conversationId, everySeconds }: CommandsSectionProps) {
  // Without a surrounding panel part the section counts as unfolded. The hook is told whether the
  // part is open, and opening it again leads to a new read.
  const folded = useContext(SidePanelPartContext)?.folded ?? false;
  const { state, rows, count, hasMore, moreFailed, readMore, readAgain, stopBlockedBy, stop } =
    useCommandRows(conversationId, everySeconds, !folded);
  const showRefusal = useRefusalToast();
  const [opened, setOpened] = useState<CommandRecord | null>(null);
  // The command is kept, not just a flag, because the dialog shows its text and the stop needs its
  // id. Null means that no question is open.
  const [asked, setAsked] = useState<BackgroundCommand | null>(null);

  // This return must stay below the hooks, which have to run in the same order on each render. A
  // refused permission to read leads here.
  if (state === 'none') return null;

  // The dialog closes before the stop is awaited. `asked` still holds the command afterwards,
  // because setAsked changes the value only for the next render.
  async function confirmStop(): Promise<void> {
    setAsked(null);
    const answer = asked && (await stop(asked.id));
    if (answer && !answer.ok) showRefusal(localFolderReasonWords(answer.reason, answer.message));
  }

  // A failed page replaces the button for more with a retry of the same read. The open window
  // takes its record from the current rows, so a state change reaches it, and falls back to the
  // copy that was clicked if the row is gone.
  const footer = (
    <>
      {moreFailed && <ReadFailed read={failedRead(WORDS.readFailed, readMore)} size="xs" />}
      {hasMore && !moreFailed && (
        <Button variant="quiet" size="toolbar" onClick={readMore}>
          {WORDS.showMore}
        </Button>
      )}
      <ConfirmDialog
        open={asked !== null}
        danger
        title={ENVIRONMENT_VIEW_WORDS.stopQuestion}
        message={asked?.command}
        confirmLabel={ENVIRONMENT_VIEW_WORDS.stopConfirm}
        confirmDisabled={stopBlockedBy !== null}
        onConfirm={() => void confirmStop()}
        onCancel={() => setAsked(null)}
      />
      {opened && (
        <CommandRecordView
          conversationId={conversationId}
          record={rows.find(({ record }) => record?.id === opened.id)?.record ?? opened}
          onClose={() => setOpened(null)}
        />
      )}
    </>
  );

  // The count is a reading mark while loading, a number once read, and absent in other states.
  // Rows are drawn independently of the state, so live commands can stand above a read error. The
  // `live-` prefix keeps ids of live commands apart from record ids in the React keys.
  return (
    <SidePanelSection
      title={WORDS.title}
      testId="commands"
      count={state === 'loading' ? READING : state === 'read' ? loadedRead(count) : undefined}
      none={WORDS.empty}
      footer={footer}
    >
      {rows.length > 0 && (
        <TooltipBox>
          <ul className="-mx-1.5 flex flex-col gap-0.5">
            {rows.map((row) => (
              <CommandRow
                key={row.record?.id ?? `live-${row.live?.id}`}
                row={row}
                stopBlockedBy={stopBlockedBy}
                onOpen={setOpened}
                onStop={() => setAsked(row.live)}
              />
            ))}
          </ul>
        </TooltipBox>
      )}
      {state === 'failed' && <ReadFailed read={failedRead(WORDS.readFailed, readAgain)} size="xs" />}
      {state === 'needs_connection' && (
        <StatusText size="xs" data-test="section-needs-connection">
          {NEEDS_CONNECTION_TO_VIEW_WORDS}
        </StatusText>
      )}
    </SidePanelSection>
  );
}
