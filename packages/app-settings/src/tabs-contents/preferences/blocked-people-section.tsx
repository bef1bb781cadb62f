import { MessageAvatar } from '@velmora/app-shared/conversation/avatars/message-avatar';
import {
  BLOCKED_PEOPLE_LABEL,
  BLOCKED_PEOPLE_LOAD_FAILED,
  BLOCKED_PEOPLE_NOTE,
  NO_BLOCKED_PEOPLE_WORDS,
  UNBLOCK_FAILED_WORDS,
  UNBLOCK_WORDS,
} from '@velmora/core/conversation/blocks/person-block-words';
import { useBlockedPeople } from '@velmora/hooks/settings/account/use-blocked-people';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { Skeleton } from '@velmora/ui/status/skeleton';
import { FailureLine } from '../failure-line';
import { DividedSection } from './divided-section';

export function BlockedPeopleSection() {
  const { people, unblock } = useBlockedPeople();

  function list() {
    if (people.isError) return <FailureLine words={BLOCKED_PEOPLE_LOAD_FAILED} />;
    if (!people.data) return <Skeleton rows={1} />;
    if (people.data.length === 0) return <StatusText>{NO_BLOCKED_PEOPLE_WORDS}</StatusText>;

    return (
      <ul className="space-y-2">
        {people.data.map(({ user_id: id, name, avatarUrl }) => (
          <li key={id} className="flex items-center gap-3">
            <MessageAvatar senderKind="member" senderName={name} senderAvatarUrl={avatarUrl} />
            <span className="min-w-0 flex-1 truncate">{name}</span>
            <Button
              variant="outline"
              disabled={unblock.isPending && unblock.variables === id}
              onClick={() => unblock.mutate(id)}
            >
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
      <FailureLine words={unblock.isError && UNBLOCK_FAILED_WORDS} />
    </DividedSection>
  );
}
