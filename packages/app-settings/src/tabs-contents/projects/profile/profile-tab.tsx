/*
 * Loads a project's profile and shares it among the name form, the code form and the danger zone,
 * each with the rights that concern it. Until the read has loaded, `NotRead` stands in for all
 * three.
 */
import { readOf } from '@velmora/core/async/read';
import { PROJECT_PROFILE_READ_FAILED } from '@velmora/core/settings/project/profile/profile-words';
import { useProjectProfile } from '@velmora/hooks/settings/project/profile/profile-query';
import { useProjectGone } from '@velmora/hooks/settings/project/profile/use-project-gone';
import { NotRead } from '@velmora/ui/status/not-read';
import { Skeleton } from '@velmora/ui/status/skeleton';
import type { ProjectTabProps } from '../detail/project-tab-props';
import { DangerZone } from './danger-zone';
import { ProfileForm } from './profile-form';
import { ProjectCodeForm } from './project-code-form';

export function ProfileTab({ projectId, onGone }: ProjectTabProps) {
  const read = useProjectProfile(projectId);
  // Runs before the early return, so it also sees a read that did not load. It shares `onGone`
  // with the danger zone.
  useProjectGone(read, onGone);
  const known = readOf(read, PROJECT_PROFILE_READ_FAILED);
  if (known.state !== 'loaded') return <NotRead read={known} reading={<Skeleton rows={2} />} />;
  // `profile.name` is the saved name, so the danger zone is unaffected by a draft in the form.
  const profile = known.value;
  return (
    <div className="space-y-6">
      <ProfileForm projectId={projectId} profile={profile} />
      <div className="border-t border-line pt-6">
        <ProjectCodeForm projectId={projectId} profile={profile} canEdit={profile.can_edit_code} />
      </div>
      <DangerZone
        projectId={projectId}
        projectName={profile.name}
        canLeave={profile.can_leave}
        canDelete={profile.can_delete}
        onGone={onGone}
      />
    </div>
  );
}
