import type { ProjectProfile } from './profile-requests';

export interface ProjectProfileForm {
  name: string;
  emailDomain: string;
  /** The values with which the form was opened. */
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

/** The typed name must match exactly, including spaces. */
export const deleteNameMatches = (typed: string, name: string): boolean => typed === name;
