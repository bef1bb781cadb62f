import type { WorkflowCredential } from '../node-form-endpoints';
import type { FieldChoice } from '../node-type';

/**
 * The credentials from the site. Undefined until they are read, because it is not known before whether one is missing.
 */
type ReadCredentials = readonly WorkflowCredential[] | undefined;

/** The value of an option is the id as a text, because a workflow cannot find a credential by a number. */
export function credentialChoices(credentials: ReadCredentials = []): FieldChoice[] {
  const isRepeated = (wanted: string) => credentials.filter(({ name }) => name === wanted).length > 1;
  return credentials.map(({ id, name, type }) => ({
    value: id,
    label: isRepeated(name) ? `${name}（${type}）` : name,
  }));
}

/** The text of the select while nothing is picked. */
export function credentialEmptyLabel(credentials: ReadCredentials): string {
  // These words also fit if the read has failed.
  if (!credentials) return '還沒讀到憑證';
  return credentials.length === 0 ? '沒有憑證' : '請選擇憑證';
}

/** Whether the saved credential no longer exists. False until the credentials are read. */
export const credentialIsMissing = (saved: unknown, credentials: ReadCredentials): boolean =>
  credentials !== undefined &&
  (saved ?? '') !== '' &&
  !credentials.some(({ id }) => id === String(saved as string | number));
