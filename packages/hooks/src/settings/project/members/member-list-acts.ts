import { removalModeOf } from '@velmora/core/settings/project/members/member-list';
import type {
  MemberRemovalAnswer,
  ProjectMember,
  RoleReference,
  RolesOfMember,
} from '@velmora/core/settings/project/members/member-requests';
import {
  MEMBER_REMOVE_FAILED,
  MEMBER_ROLES_FAILED,
} from '@velmora/core/settings/project/members/member-words';
import type { ViewDeletionFlow } from '../../../permission/view-deletion-flow';
import type { RowActs } from '../../../shared/row-acts';
import type { HandOverCommands, HandOverState } from './hand-over-store';
import { atPress } from '@velmora/core/web/press/at-press';
import type { MemberWrites } from './member-writes';

/** Contains the whole member, because the question is shown in the row of that member. */
export interface RoleChange extends RolesOfMember {
  member: ProjectMember;
}

/** Identifies the change to which a question belongs. Other changes of the same member leave the question open. */
export const roleChangeKey = ({ member, changedId }: RoleChange) => `${member.id}:${changedId}`;

export interface MemberListActsParts extends Pick<MemberWrites, 'remove' | 'handedOver'> {
  acts: RowActs<ProjectMember>;
  handOver: { getState(): HandOverState & HandOverCommands };
  roleChange: Pick<ViewDeletionFlow<RoleChange>, 'send' | 'confirm'>;
  /** Called when the person has left the project. */
  onLeft(): void;
}

/** The actions in the list of a project's members. */
export function memberListActs({
  acts,
  handOver,
  roleChange,
  remove,
  handedOver,
  onLeft,
}: MemberListActsParts) {
  async function removeWithReceiver(send: () => Promise<MemberRemovalAnswer | null>): Promise<void> {
    // Read before the request, because a successful removal closes the transfer.
    const memberId = handOver.getState().handingOver?.memberId;
    if (memberId === undefined) return;
    const answer = await acts.whileBusy(memberId, send);
    if (!answer) return;
    handedOver(memberId, answer);
    if (answer.left_self) onLeft();
  }

  return {
    /** `roles` are all roles of the member after `changed` was added or removed. */
    changeRoles: (member: ProjectMember, roles: readonly RoleReference[], changed: RoleReference) =>
      acts.run(
        member,
        () => roleChange.send({ member, roleIds: roles.map(({ id }) => id), changedId: changed.id }),
        MEMBER_ROLES_FAILED,
      ),

    confirmRoleChange: (member: ProjectMember) =>
      acts.run(member, () => roleChange.confirm(), MEMBER_ROLES_FAILED),

    askToRemove: (member: ProjectMember) =>
      acts.run(
        member,
        async () => {
          if (!(await handOver.getState().askFirst(member.id, removalModeOf(member)))) acts.ask(member);
        },
        MEMBER_REMOVE_FAILED,
      ),

    removeAsked: () =>
      acts.runAsked(async (member) => {
        const press = atPress();
        try {
          const answer = await remove(member.id);
          if (answer.left_self) onLeft();
        } catch (error) {
          const opens =
            press.isStillWaiting() &&
            handOver.getState().openFromRefusal(error, member.id, removalModeOf(member));
          if (!opens) throw error;
        }
      }, MEMBER_REMOVE_FAILED),

    handOverTo: (receiverId: string) => removeWithReceiver(() => handOver.getState().handOver(receiverId)),
    confirmHandOverDeletion: () => removeWithReceiver(() => handOver.getState().confirmDeletion()),
  };
}
