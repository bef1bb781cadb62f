import {
  RESTORE_NOTHING_TO_DO,
  RESTORE_SKIPPED_LEAD,
  type RestoreOutcome,
} from '@velmora/core/history/history-rules';
import { StatusText } from '@velmora/ui/form/status-text';
import { Alert } from '@velmora/ui/modal/alert';

/** Names what the last restore did not change. */
export const RestoreOutcomeNotes = ({ skipped, nothingToDo }: RestoreOutcome) => (
  <>
    {skipped.length > 0 && (
      <Alert tone="warn" role="status" data-test="history-skipped">
        <p>{RESTORE_SKIPPED_LEAD}</p>
        <ul className="mt-1 list-disc pl-5">
          {skipped.map((part, at) => (
            <li key={at}>{part}</li>
          ))}
        </ul>
      </Alert>
    )}
    {nothingToDo && (
      <StatusText role="status" data-test="history-nothing-to-do">
        {RESTORE_NOTHING_TO_DO}
      </StatusText>
    )}
  </>
);
