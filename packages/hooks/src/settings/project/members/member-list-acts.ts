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

/** It keeps the whole member: the question about a held change is answered on that member's row. */
export interface RoleChange extends RolesOfMember {
  member: ProjectMember;
}

/** What the question about a held change is for: another tick of the same member leaves it open. */
export const roleChangeKey = ({ member, changedId }: RoleChange) => `${member.id}:${changedId}`;

export interface MemberListActsParts extends Pick<MemberWrites, 'remove' | 'handedOver'> {
  acts: RowActs<ProjectMember>;
  handOver: { getState(): HandOverState & HandOverCommands };
  roleChange: Pick<ViewDeletionFlow<RoleChange>, 'send' | 'confirm'>;
  /** The person is no longer in the project. */
  onLeft(): void;
}

/** The acts on the rows of a project's members. */
export function memberListActs({
  acts,
  handOver,
  roleChange,
  remove,
  handedOver,
  onLeft,
}: MemberListActsParts) {
  async function removeWithReceiver(send: () => Promise<MemberRemovalAnswer | null>): Promise<void> {
    // A removal that succeeds closes its hand-over.
    const memberId = handOver.getState().handingOver?.memberId;
    if (memberId === undefined) return;
    const answer = await acts.whileBusy(memberId, send);
    if (!answer) {
      // If the hand-over was closed meanwhile, its own error line is not on screen, so the list shows one.
      const isOpen = handOver.getState().handingOver?.memberId === memberId;
      if (!isOpen) acts.store.setState({ error: MEMBER_REMOVE_FAILED });
      return;
    }
    handedOver(memberId, answer);
    if (answer.left_self) onLeft();
  }

  return {
    /** `roles` is the member's whole new list, after a tick of `changed`. */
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
            press.isStill() && handOver.getState().openFromRefusal(error, member.id, removalModeOf(member));
          if (!opens) throw error;
        }
      }, MEMBER_REMOVE_FAILED),

    handOverTo: (receiverId: string) => removeWithReceiver(() => handOver.getState().handOver(receiverId)),
    confirmHandOverDeletion: () => removeWithReceiver(() => handOver.getState().confirmDeletion()),
  };
}
