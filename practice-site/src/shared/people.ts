import type { Site } from '../kit/site';

declare module '../kit/feature' {
  interface SiteRows {
    people: PersonRow;
  }
}

export interface PersonRow {
  id: string;
  name: string;
  email: string;
  /** A picture that the site keeps, by its name under `/media/`. */
  picture: string | null;
  isSuperAdmin: boolean;
  levelLabel: string;
  levelIsPaid: boolean;
  capabilities: string[];
  features: string[];
  currentProjectId: string | null;
  emailVerified: boolean;
  phone: string | null;
  phoneVerificationRequired: boolean;
}

/** How rows name the kind of a sender or participant that is a person. */
export const PERSON_TYPE = 'App\\User\\User';

export const avatarUrlOf = ({ address }: Site, { picture }: PersonRow): string | null =>
  picture === null ? null : `${address}/media/${picture}`;

export function personRow(id: string, name: string, more: Partial<PersonRow> = {}): PersonRow {
  return {
    id,
    name,
    email: `${id}@velmora.example`,
    picture: null,
    isSuperAdmin: false,
    levelLabel: '專業版',
    levelIsPaid: true,
    capabilities: [],
    features: [],
    currentProjectId: null,
    emailVerified: true,
    phone: '+886912345678',
    phoneVerificationRequired: false,
    ...more,
  };
}
