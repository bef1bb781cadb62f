/*
 * Connects the shared `CodeForm` to a project's code, with `useInlineForm` holding the draft and
 * the result of the last save.
 */
import { projectCodeOf } from '@velmora/core/settings/project/profile/profile-form';
import type { ProjectProfile } from '@velmora/core/settings/project/profile/profile-requests';
import {
  PROJECT_CODE_LABEL,
  PROJECT_CODE_RENAMES,
} from '@velmora/core/settings/project/profile/profile-words';
import { useInlineForm } from '@velmora/hooks/form/use-inline-form';
import { useProjectProfileSaves } from '@velmora/hooks/settings/project/profile/profile-query';
import { CodeForm } from '../../code-form';

export interface ProjectCodeFormProps {
  projectId: string;
  profile: ProjectProfile;
  canEdit: boolean;
}

export function ProjectCodeForm({ projectId, profile, canEdit }: ProjectCodeFormProps) {
  const { saveCode, readCode } = useProjectProfileSaves(projectId);
  const { form: code, unsaved, edit, save, error, saved, saving } = useInlineForm(profile, projectCodeOf);

  return (
    <CodeForm
      label={PROJECT_CODE_LABEL}
      renames={PROJECT_CODE_RENAMES}
      text={code ?? ''}
      type={edit}
      submit={() => {
        // An untouched empty code with no error has nothing to submit. After an error, an empty
        // code may be sent again.
        const isEmpty = !code && !unsaved && !error;
        // An edited or empty code is saved; an unchanged one is only read again, which also clears
        // an earlier error.
        if (canEdit && !isEmpty) void save(unsaved || !code ? saveCode : readCode);
      }}
      canEdit={canEdit}
      saving={saving}
      saved={saved}
      failure={error}
    />
  );
}
