import type { ProjectProfile } from './profile-requests';

export interface ProjectProfileForm {
  name: string;
  emailDomain: string;
  /** The domain that the form opened on. */
  openedDomain: string;
}

export const projectProfileFormOf = ({ name, email_domain: domain }: ProjectProfile): ProjectProfileForm => ({
  name,
  emailDomain: domain ?? '',
  openedDomain: domain ?? '',
});

export const projectProfileMaySave = (
  canEdit: boolean,
  form: Pick<ProjectProfileForm, 'name'> | null,
): boolean => canEdit && form !== null && form.name.trim() !== '';

export const projectCodeOf = ({ project_code: code }: ProjectProfile): string => code ?? '';

/** Nothing is trimmed: the person types the very name. */
export const deleteNameMatches = (typed: string, name: string): boolean => typed === name;
