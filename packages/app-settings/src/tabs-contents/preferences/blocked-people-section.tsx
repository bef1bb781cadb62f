/*
 * Lists the people whom the user has blocked, each with a button to unblock. The hook supplies the
 * list, the ids whose unblocking is running and the request itself; one error line below serves
 * all rows.
 */
import { failedWords } from '@velmora/core/http/failure-lines';
import { MessageAvatar } from '@velmora/app-shared/conversation/avatars/message-avatar';
import {
  BLOCKED_PEOPLE_LABEL,
  BLOCKED_PEOPLE_LOAD_FAILED,
  BLOCKED_PEOPLE_NOTE,
  NO_BLOCKED_PEOPLE_WORDS,
  UNBLOCK_FAILED_WORDS,
  UNBLOCK_WORDS,
} from '@velmora/core/conversation/blocks/person-block-words';
import { readOf, rowsOf } from '@velmora/core/async/read';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { useErrorUntilRead } from '@velmora/hooks/http/reread-if-unsure';
import { BLOCKED_PEOPLE_KEY, useBlockedPeople } from '@velmora/hooks/settings/account/use-blocked-people';
import { Button } from '@velmora/ui/button/button';
import { ReadLine } from '@velmora/ui/status/read-line';
import { Skeleton } from '@velmora/ui/status/skeleton';
import { FailureLine } from '../failure-line';
import { DividedSection } from './divided-section';

export function BlockedPeopleSection() {
  const { people, unblocking, unblock } = useBlockedPeople();
  // The message about a failed unblocking lasts until the list is read again, because that read
  // shows who is still blocked.
  const error = useErrorUntilRead(unblock, BLOCKED_PEOPLE_KEY);

  // Rows come first: a ReadLine for loading, failure or an empty list appears only when there is
  // no row to show.
  function list() {
    const read = readOf(people, () => BLOCKED_PEOPLE_LOAD_FAILED);
    const rows = rowsOf(read);
    if (rows.length === 0)
      return <ReadLine read={read} none={NO_BLOCKED_PEOPLE_WORDS} reading={<Skeleton rows={1} />} />;

    // Only the row whose id is in unblocking is disabled, so several people can be unblocked
    // without waiting for each other.
    return (
      <ul className="space-y-2">
        {rows.map(({ user_id: id, name, avatarUrl }) => (
          <li key={id} className="flex items-center gap-3">
            <MessageAvatar senderKind="member" senderName={name} senderAvatarUrl={avatarUrl} />
            <span className="min-w-0 flex-1 truncate">{toVisibleText(name)}</span>
            <Button variant="outline" disabled={unblocking.includes(id)} onClick={() => unblock.mutate(id)}>
              {UNBLOCK_WORDS}
            </Button>
          </li>
        ))}
      </ul>
    );
  }

  return (
    <DividedSection title={BLOCKED_PEOPLE_LABEL} note={BLOCKED_PEOPLE_NOTE}>
      {list()}
      <FailureLine words={error && failedWords(error, UNBLOCK_FAILED_WORDS)} />
    </DividedSection>
  );
}
