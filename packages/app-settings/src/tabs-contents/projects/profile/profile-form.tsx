/*
 * Edits a project's name and email domain as one form with one save. `useInlineForm` derives the
 * draft from the loaded profile through `projectProfileFormOf`, each text box replaces the draft
 * through `edit`, and submitting passes `saveProfile` to `save`. Without `can_edit` the boxes are
 * disabled and the save row is left out.
 */
import {
  projectProfileFormOf,
  projectProfileMaySave,
} from '@velmora/core/settings/project/profile/profile-form';
import type { ProjectProfile } from '@velmora/core/settings/project/profile/profile-requests';
import {
  EMAIL_DOMAIN_LABEL,
  EMAIL_DOMAIN_NOTE,
  EMAIL_DOMAIN_PLACEHOLDER,
  PROJECT_NAME_LABEL,
} from '@velmora/core/settings/project/profile/profile-words';
import { writeInOnceDrawn } from '@velmora/core/web/first-box';
import { useInlineForm } from '@velmora/hooks/form/use-inline-form';
import { useProjectProfileSaves } from '@velmora/hooks/settings/project/profile/profile-query';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useId } from 'react';
import { FailureLine } from '../../failure-line';
import { SaveRow } from '../../save-row';

/** The name, and the email domain whose people can join without an invitation. */
export function ProfileForm({ projectId, profile }: { projectId: string; profile: ProjectProfile }) {
  const nameId = useId();
  const domainId = useId();
  const { saveProfile } = useProjectProfileSaves(projectId);
  // `edit` takes a whole draft, so each box spreads `form` first; otherwise typing a name would
  // drop the email domain. Text typed during a save is kept in the draft.
  const { form, edit, save, error, saved, saving } = useInlineForm(profile, projectProfileFormOf);
  const canEdit = profile.can_edit;
  // One value decides both whether the button is enabled and whether a submit is accepted.
  const maySave = projectProfileMaySave(canEdit, form);

  // There may be no draft yet. This return must stay below the hooks, which React needs in the
  // same order on each render.
  if (!form) return null;
  return (
    <form
      className="space-y-5"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the page.
        event.preventDefault();
        if (maySave) void save(saveProfile);
      }}
    >
      <Label label={PROJECT_NAME_LABEL} htmlFor={nameId}>
        <TextInput
          ref={writeInOnceDrawn}
          id={nameId}
          maxLength={255}
          autoComplete="off"
          disabled={!canEdit}
          value={form.name}
          onChange={(name) => edit({ ...form, name: String(name) })}
        />
      </Label>
      <Label label={EMAIL_DOMAIN_LABEL} htmlFor={domainId}>
        <TextInput
          id={domainId}
          maxLength={255}
          autoComplete="off"
          spellCheck={false}
          placeholder={EMAIL_DOMAIN_PLACEHOLDER}
          disabled={!canEdit}
          value={form.emailDomain}
          onChange={(emailDomain) => edit({ ...form, emailDomain: String(emailDomain) })}
        />
        <StatusText size="xs">{EMAIL_DOMAIN_NOTE}</StatusText>
      </Label>
      <FailureLine words={error} />
      {canEdit && <SaveRow saved={saved} saving={saving} disabled={!maySave} />}
    </form>
  );
}
