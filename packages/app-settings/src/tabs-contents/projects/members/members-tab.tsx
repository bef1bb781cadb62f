/*
 * Shows the members of a project and, for people who may manage them, sub-tabs for join requests
 * and invitations and a button to invite. `useMembersTab` delivers the data of all lists as one
 * view, so nothing but a placeholder or an error appears until it is loaded. `canManage` in that
 * view decides what else is mounted. When the project is gone, the parent is told through `onGone`
 * and the tab renders nothing.
 */
import { INVITE_MEMBER_LABEL } from '@velmora/core/settings/project/joining/joining-words';
import {
  MEMBER_SUB_TABS_LABEL,
  type MemberSubTab,
} from '@velmora/core/settings/project/members/members-tab-view';
import { useMembers } from '@velmora/hooks/settings/project/members/members-query';
import { useMembersTab } from '@velmora/hooks/settings/project/members/use-members-tab';
import { useProjectGone } from '@velmora/hooks/settings/project/profile/use-project-gone';
import { Button } from '@velmora/ui/button/button';
import { NotRead } from '@velmora/ui/status/not-read';
import { Skeleton } from '@velmora/ui/status/skeleton';
import { TabRail, TabRailPanel } from '@velmora/ui/tabs/tab-rail';
import { useState } from 'react';
import type { ProjectTabProps } from '../detail/project-tab-props';
import { InvitationsList } from '../joining/invitations-list';
import { InviteDialog } from '../joining/invite-dialog';
import { JoinRequestsList } from '../joining/join-requests-list';
import { MembersList } from './members-list';

/** The members of the project with their roles. People who manage them also see who is invited or has asked to join. */
export function MembersTab({ projectId, onGone }: ProjectTabProps) {
  const read = useMembersTab(projectId);
  const isGone = useProjectGone(useMembers(projectId), onGone);
  // The sub-tab the person chose last. It counts only while they can manage members: if a new read
  // takes that right away while 'invitations' is open, 'members' is shown, and the choice is still
  // here if the right returns.
  const [open, setOpen] = useState<MemberSubTab>('members');
  // The dialog is mounted only while this is true, so it starts afresh each time it is opened.
  const [isInviting, setIsInviting] = useState(false);

  // Comes before the check of the read, so that a project that is gone doesn't show up as a failed
  // read. Both returns must stay below the hooks, which have to run in the same order on each
  // render.
  if (isGone) return null;
  if (read.state !== 'loaded') return <NotRead read={read} reading={<Skeleton rows={3} />} />;
  const view = read.value;

  return (
    <div className="relative">
      {view.canManage && (
        <Button
          variant="primary-outline"
          size="toolbar"
          className="absolute top-0.5 right-0"
          onClick={() => setIsInviting(true)}
        >
          {INVITE_MEMBER_LABEL}
        </Button>
      )}
      {/* All lists stay mounted, because a hidden one may still wait for a response, which must be shown. */}
      <TabRail
        label={MEMBER_SUB_TABS_LABEL}
        testPrefix="members"
        tabs={view.subTabs}
        value={view.canManage ? open : 'members'}
        onValueChange={setOpen}
      >
        <div className="pt-4">
          <TabRailPanel value="members" forceMount>
            <MembersList
              projectId={projectId}
              members={view.members}
              assignableRoles={view.assignableRoles}
              onLeft={onGone}
            />
          </TabRailPanel>
          {view.canManage && (
            <>
              <TabRailPanel value="requests" forceMount>
                <JoinRequestsList projectId={projectId} requests={view.joinRequests} />
              </TabRailPanel>
              <TabRailPanel value="invitations" forceMount>
                <InvitationsList projectId={projectId} invitations={view.invitations} />
              </TabRailPanel>
            </>
          )}
        </div>
      </TabRail>
      {isInviting && <InviteDialog projectId={projectId} onClose={() => setIsInviting(false)} />}
    </div>
  );
}
