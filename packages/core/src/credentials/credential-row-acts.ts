import { isFilledText } from '../text/is-filled-text';
import type { RowCall } from '../list-table/list-answer';
import type { CredentialFormStart } from './credential-form-records';

export const CREDENTIAL_EDIT_ACT = 'edit';
export const CREDENTIAL_RECONNECT_ACT = 'reconnect';

/** What the pencil of a row opens. */
export type CredentialEdit =
  | { kind: 'form'; initial: CredentialFormStart }
  | { kind: 'page'; name: string; brand: string | null };

/** The `url` of this act is where the account is connected again. */
export const isReconnectAct = ({ key, method }: RowCall): boolean =>
  method === null && key === CREDENTIAL_RECONNECT_ACT;

/** Null for a call that opens no form. Only a page carries a `brand`, and only an account a `kind_label`. */
export function credentialEditOf({ key, method, values }: RowCall): CredentialEdit | null {
  if (key !== CREDENTIAL_EDIT_ACT || method !== null || !values) return null;
  const text = (name: string) => (isFilledText(values[name]) ? values[name] : null);
  const name = text('name') ?? '';
  if ('brand' in values) return { kind: 'page', name, brand: text('brand') };

  const initial = { name, type: text('type') ?? '' };
  if (!('kind_label' in values)) return { kind: 'form', initial };
  const account = {
    kindLabel: text('kind_label') ?? '',
    // A row's values hold no lists, so this one travels as a text with commas.
    services: text('services')?.split(',') ?? null,
    reconnect: text('reconnect'),
    drivePicker: text('drive_picker'),
  };
  return { kind: 'form', initial: { ...initial, account } };
}
