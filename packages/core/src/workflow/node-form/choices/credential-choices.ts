import type { WorkflowCredential } from '../node-form-endpoints';
import type { FieldChoice, NodeField } from '../node-type';

/** What the site said of the credentials. Undefined until it did: then nobody knows whether one is missing. */
type ReadCredentials = readonly WorkflowCredential[] | undefined;

/** Those of the read credentials that the field takes. */
export const credentialsFor = (
  { credentialTypes }: Pick<NodeField, 'credentialTypes'>,
  credentials: ReadCredentials,
): ReadCredentials =>
  credentialTypes ? credentials?.filter(({ type }) => credentialTypes.includes(type)) : credentials;

/** A choice holds the id as text, since the run finds a credential by no number. */
export function credentialChoices(credentials: ReadCredentials = []): FieldChoice[] {
  const isShared = (wanted: string) => credentials.filter(({ name }) => name === wanted).length > 1;
  return credentials.map(({ id, name, type }) => ({
    value: id,
    label: isShared(name) ? `${name}（${type}）` : name,
  }));
}

/** The words of the picker while nothing is picked. */
export function credentialEmptyLabel(credentials: ReadCredentials): string {
  // True while they are read, and after a failure.
  if (!credentials) return '還沒讀到憑證';
  return credentials.length === 0 ? '沒有憑證' : '請選擇憑證';
}

/** Whether the saved id is known to be none of the workflow's credentials. */
export const credentialIsMissing = (saved: unknown, credentials: ReadCredentials): boolean =>
  credentials !== undefined &&
  (saved ?? '') !== '' &&
  !credentials.some(({ id }) => id === String(saved as string | number));
