import type { ProjectProfile } from './profile-requests';

export interface ProjectProfileForm {
  name: string;
  emailDomain: string;
  /** What the form opened on. */
  opened: Pick<ProjectProfile, 'name' | 'email_domain'>;
}

export const projectProfileFormOf = (opened: ProjectProfile): ProjectProfileForm => ({
  name: opened.name,
  emailDomain: opened.email_domain ?? '',
  opened,
});

export const projectProfileMaySave = (
  canEdit: boolean,
  form: Pick<ProjectProfileForm, 'name'> | null,
): boolean => canEdit && form !== null && form.name.trim() !== '';

export const projectCodeOf = ({ project_code: code }: ProjectProfile): string => code ?? '';

/** Nothing is trimmed: the person types the very name. */
export const deleteNameMatches = (typed: string, name: string): boolean => typed === name;
