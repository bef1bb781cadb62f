/*
 * Offers the two ways out of a project, leaving and deleting. Both children stay mounted whatever
 * the rights are, and the flags reach them only as `offered`, so a question that is already open
 * survives a change of rights.
 */
import { DANGER_ZONE_TITLE } from '@velmora/core/settings/project/profile/profile-words';
import { StatusText } from '@velmora/ui/form/status-text';
import { DeleteProject } from './delete-project';
import { LeaveProject } from './leave-project';

export interface DangerZoneProps {
  projectId: string;
  /** The saved name. */
  projectName: string;
  canLeave: boolean;
  canDelete: boolean;
  onGone(): void;
}

/**
 * `project` gathers `projectId`, `projectName` and `onGone`, which both children need alike.
 */
export function DangerZone({ canLeave, canDelete, ...project }: DangerZoneProps) {
  return (
    <section className="space-y-3 border-t border-line pt-6">
      <h2 className="text-base font-semibold">{DANGER_ZONE_TITLE}</h2>
      <div className="flex gap-2 empty:hidden">
        <LeaveProject {...project} offered={canLeave} />
        <DeleteProject {...project} offered={canDelete} />
      </div>
      {!canLeave && <StatusText>你是這個專案唯一的擁有者，要先把擁有者交給其他成員才能離開。</StatusText>}
    </section>
  );
}
