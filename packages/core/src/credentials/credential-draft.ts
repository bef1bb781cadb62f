import { ownValue } from '../value/own-value';
import {
  CREDENTIAL_DATA_HALF_FILLED,
  CREDENTIAL_DATA_MISSING,
  CREDENTIAL_KIND_NOT_EDITABLE,
  CREDENTIAL_NAME_MISSING,
} from './credential-form-words';
import type { CredentialBody, CredentialDraft } from './credential-form-records';
import type { CredentialKind, CredentialKindField } from './credential-kinds';

export type BuiltBody = { ok: true; payload: CredentialBody } | { ok: false; why: string };

type Kinds = readonly CredentialKind[];

const kindOf = (kinds: Kinds, { type }: CredentialDraft) => kinds.find(({ value }) => value === type);

/** The fields of the chosen kind. None if that kind is not offered. */
export const fieldsOf = (kinds: Kinds, draft: CredentialDraft): readonly CredentialKindField[] =>
  kindOf(kinds, draft)?.fields ?? [];

export const editorNoteOf = (kinds: Kinds, draft: CredentialDraft): string =>
  kindOf(kinds, draft)?.note ?? '';

export const withFirstKind = (draft: CredentialDraft, kinds: Kinds): CredentialDraft =>
  draft.type === '' && kinds[0] ? { ...draft, type: kinds[0].value } : draft;

/**
 * Each kind keeps its own typed values, in case the person picks it again. Two kinds may have a field with the same key,
 * which must not take over a typed password.
 */
export const withKind = ({ others = {}, ...draft }: CredentialDraft, type: string): CredentialDraft => {
  const typed = { ...others, [draft.type]: draft.data };
  return { ...draft, type, data: ownValue(typed, type) ?? {}, others: typed };
};

export const holdsTypedData = ({ data, others = {} }: CredentialDraft): boolean =>
  [data, ...Object.values(others)].some((typed) => Object.values(typed).some((text) => text !== ''));

export const fieldText = ({ data }: CredentialDraft, { key }: CredentialKindField): string =>
  ownValue(data, key) ?? '';

/**
 * The request that saves the pane 基本 of a credential, or the reason why it cannot be saved. For a connected account,
 * use `accountPayloadFor`.
 */
export function payloadFor(
  draft: CredentialDraft,
  isNew: boolean,
  fields: readonly CredentialKindField[],
): BuiltBody {
  const name = draft.name.trim();
  const texts = fields.map((field) => ({ ...field, text: fieldText(draft, field).trim() }));
  const refused = (why: string): BuiltBody => ({ ok: false, why });

  if (name === '') return refused(CREDENTIAL_NAME_MISSING);
  if (fields.length === 0) return refused(CREDENTIAL_KIND_NOT_EDITABLE);
  if (texts.every(({ text }) => text === ''))
    return isNew ? refused(CREDENTIAL_DATA_MISSING) : { ok: true, payload: { name } };
  if (texts.some(({ text, optional }) => text === '' && !optional))
    return refused(CREDENTIAL_DATA_HALF_FILLED);

  const data = Object.fromEntries(texts.map(({ key, text }) => [key, text]));
  return { ok: true, payload: { name, ...(isNew && { type: draft.type }), data } };
}

/** A connected account can only be renamed. */
export function accountPayloadFor({ name }: CredentialDraft): BuiltBody {
  const trimmed = name.trim();
  return trimmed === ''
    ? { ok: false, why: CREDENTIAL_NAME_MISSING }
    : { ok: true, payload: { name: trimmed } };
}
