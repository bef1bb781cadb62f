import { isFilledText } from '../text/is-filled-text';
import type { RowCall } from '../list-table/list-answer';
import type { CredentialFormStart } from './credential-form-records';

export const CREDENTIAL_EDIT_ACT = 'edit';
export const CREDENTIAL_RECONNECT_ACT = 'reconnect';

/** What the edit button of a row opens. A `page` is a Facebook page. */
export type CredentialEdit =
  | { kind: 'form'; initial: CredentialFormStart }
  | { kind: 'page'; name: string; brand: string | null };

/** Whether an action connects the account again. Its `url` is the page for that. */
export const isReconnectAct = ({ key, method }: RowCall): boolean =>
  method === null && key === CREDENTIAL_RECONNECT_ACT;

/** Null for an action that opens no form. Only Facebook pages have a `brand`, and only accounts have a `kind_label`. */
export function credentialEditOf({ key, method, values }: RowCall): CredentialEdit | null {
  if (key !== CREDENTIAL_EDIT_ACT || method !== null || !values) return null;
  const text = (name: string) => (isFilledText(values[name]) ? values[name] : null);
  const name = text('name') ?? '';
  if ('brand' in values) return { kind: 'page', name, brand: text('brand') };

  const initial = { name, type: text('type') ?? '' };
  if (!('kind_label' in values)) return { kind: 'form', initial };
  const account = {
    kindLabel: text('kind_label') ?? '',
    // The values of a row cannot be lists, so the services are sent as a text with commas.
    services: text('services')?.split(',') ?? null,
    reconnect: text('reconnect'),
    drivePicker: text('drive_picker'),
  };
  return { kind: 'form', initial: { ...initial, account } };
}
