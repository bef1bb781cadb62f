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

/** The boxes of the draft's kind. A kind that is not offered has none. */
export const fieldsOf = (kinds: Kinds, draft: CredentialDraft): readonly CredentialKindField[] =>
  kindOf(kinds, draft)?.fields ?? [];

export const editorNoteOf = (kinds: Kinds, draft: CredentialDraft): string =>
  kindOf(kinds, draft)?.note ?? '';

export const withFirstKind = (draft: CredentialDraft, kinds: Kinds): CredentialDraft =>
  draft.type === '' && kinds[0] ? { ...draft, type: kinds[0].value } : draft;

/** Picking another kind empties the boxes. Both may have a box of the same key, and would then share a typed secret. */
export const withKind = (draft: CredentialDraft, type: string): CredentialDraft =>
  type === draft.type ? draft : { ...draft, type, data: {} };

export const fieldText = ({ data }: CredentialDraft, { key }: CredentialKindField): string =>
  ownValue(data, key) ?? '';

/** What the 基本 of a typed credential sends, or why it cannot be saved. */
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

/** A saved credential's name goes only when it was changed: another window may have given it a newer one. */
export function withoutKeptName(built: BuiltBody, savedName: string): BuiltBody {
  if (!built.ok || built.payload.name !== savedName.trim()) return built;
  const { name: _kept, ...payload } = built.payload;
  return { ok: true, payload };
}

/** A connected account can only be renamed. */
export function accountPayloadFor({ name }: CredentialDraft): BuiltBody {
  const trimmed = name.trim();
  return trimmed === ''
    ? { ok: false, why: CREDENTIAL_NAME_MISSING }
    : { ok: true, payload: { name: trimmed } };
}
