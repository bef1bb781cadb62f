import { useQueryClient } from '@tanstack/react-query';
import { failedWords } from '@velmora/core/http/failure-lines';
import { MEMBER_REMOVE_FAILED } from '@velmora/core/settings/project/members/member-words';
import type { ProjectMember } from '@velmora/core/settings/project/members/member-requests';
import { lateRefusalOf } from '@velmora/core/settings/settings-words';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { useViewDeletionFlow } from '../../../permission/use-view-deletion-flow';
import { useIsMounted } from '../../../shared/use-is-mounted';
import { useRowActs } from '../../../shared/row-acts';
import { memberListActs, type RoleChange, roleChangeKey } from './member-list-acts';
import { useMemberWrites } from './member-writes';
import { membersKey } from './members-query';
import { useHandOver } from './use-hand-over';

/** The list of a project's members and its actions. `onLeft` is called when the person has left the project. */
export function useMemberList(projectId: string, members: readonly ProjectMember[], onLeft: () => void) {
  const writes = useMemberWrites(projectId);
  const cache = useQueryClient();
  const isMounted = useIsMounted();
  const { acts, busyIds, error, asking } = useRowActs<ProjectMember>(
    membersKey(projectId),
    ({ name }) => name,
  );
  const { store: handOver, ...handOverState } = useHandOver(projectId, (refusal, memberId) => {
    const name = members.find(({ id }) => id === memberId)?.name ?? '';
    pageUnsavedWork.offerTypedText('', lateRefusalOf(name, failedWords(refusal, MEMBER_REMOVE_FAILED)));
  });
  const { stranded, cancel, send, confirm } = useViewDeletionFlow<RoleChange>(
    ({ member, ...roles }, deleteStrandedViews) =>
      writes.setRoles({ ...roles, memberId: member.id, deleteStrandedViews }),
    roleChangeKey,
  );

  return {
    rows: { busyIds, error, asking, cancelRemove: acts.dismiss },
    acts: memberListActs({
      acts,
      handOver,
      roleChange: { send, confirm },
      remove: writes.remove,
      handedOver: writes.handedOver,
      // If the response is late, the person may be on another page, which must stay open.
      onLeft() {
        if (isMounted()) onLeft();
      },
    }),
    /**
     * Call it when the person opens the roles of a member, because somebody else may have changed them since the last
     * read.
     */
    reread: () => void cache.invalidateQueries({ queryKey: membersKey(projectId) }),
    handOver: handOverState,
    roleChange: { stranded, cancel, sending: stranded !== null && busyIds.has(stranded.target.member.id) },
  };
}
