/*
 * The list shows who asks to join a project and lets the person approve or reject each request.
 * Approving runs at once, while rejecting first stores the request and waits for the dialog to be
 * confirmed. Both ways go through the same hook for row actions, which supplies the busy ids and
 * the single error line above the table.
 */
import { rowsOf, type Read } from '@velmora/core/async/read';
import type { JoinRequest } from '@velmora/core/settings/project/joining/join-request-requests';
import {
  APPROVE_REQUEST_FAILED,
  APPROVE_REQUEST_LABEL,
  JOIN_REQUEST_COLUMN_WORDS,
  JOIN_REQUESTS_EMPTY,
  REJECT_REQUEST_FAILED,
  REJECT_REQUEST_LABEL,
  REJECT_REQUEST_QUESTION,
  REJECT_REQUEST_TITLE,
} from '@velmora/core/settings/project/joining/joining-words';
import {
  joinRequestsKey,
  useJoinRequestWrites,
} from '@velmora/hooks/settings/project/joining/join-request-writes';
import { useRowActs } from '@velmora/hooks/shared/row-acts';
import { Button } from '@velmora/ui/button/button';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { ReadLine } from '@velmora/ui/status/read-line';
import { FailureLine } from '../../failure-line';
import { EmailCell, NameCell, PeopleRow, PeopleTable, TimeCell } from '../members/people-table';

/** The people who ask to join the project. */
export function JoinRequestsList({
  projectId,
  requests,
}: {
  projectId: string;
  /**
   * The read comes from the caller, and its state matters as well as its rows: the status line is
   * drawn from the read itself.
   */
  requests: Read<readonly JoinRequest[]>;
}) {
  // These are only the two writes. They are handed to the row actions below, which run them and
  // keep track of the busy row.
  const { approve, reject } = useJoinRequestWrites(projectId);
  // A request with an empty name is named by its email here, although its name cell shows a fixed
  // word for an unknown name.
  const { acts, busyIds, error, asking } = useRowActs<JoinRequest>(
    joinRequestsKey(projectId),
    ({ name, email }) => name || email,
  );
  // The table, including its headings, is drawn only if there is at least one row.
  const listed = rowsOf(requests);

  return (
    <div className="space-y-3">
      <FailureLine words={error} />
      <ReadLine read={requests} none={JOIN_REQUESTS_EMPTY} centered className="py-10" />
      {listed.length > 0 && (
        <PeopleTable columns={Object.values(JOIN_REQUEST_COLUMN_WORDS)} rows={listed}>
          {(request) => {
            // Both buttons of a row share this flag, so a request that is being approved cannot be
            // rejected meanwhile. Other rows stay usable, because the flag is looked up by id.
            const isBusy = busyIds.has(request.id);
            return (
              <PeopleRow
                key={request.id}
                id={request.id}
                cells={[
                  <NameCell key="name">{request.name || '（未知）'}</NameCell>,
                  <EmailCell key="email" email={request.email} />,
                  <TimeCell key="time" iso={request.created_at} />,
                ]}
              >
                <Button
                  variant="link"
                  data-decides=""
                  disabled={isBusy}
                  onClick={() => void acts.run(request, approve, APPROVE_REQUEST_FAILED)}
                >
                  {APPROVE_REQUEST_LABEL}
                </Button>
                <Button variant="danger-link" disabled={isBusy} onClick={() => acts.ask(request)}>
                  {REJECT_REQUEST_LABEL}
                </Button>
              </PeopleRow>
            );
          }}
        </PeopleTable>
      )}
      <ConfirmDialog
        open={asking !== null}
        danger
        title={REJECT_REQUEST_TITLE}
        message={REJECT_REQUEST_QUESTION}
        onConfirm={() => void acts.runAsked(reject, REJECT_REQUEST_FAILED)}
        onCancel={acts.dismiss}
      />
    </div>
  );
}
