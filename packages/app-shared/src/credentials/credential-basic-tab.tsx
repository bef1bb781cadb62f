/*
 * Draws the form body for a credential whose kind and values the person fills in. It keeps no
 * state: the texts are read from the draft, and edits leave through `onName`, `onKind` and
 * `onField` for the caller to store. The kind can be picked only while the credential is new;
 * later it is shown as a sentence. The list of kinds decides which inputs exist, so the loading,
 * failed and not-editable messages follow from `kindsStatus` together with `fields`.
 */
import { fieldText } from '@velmora/core/credentials/credential-draft';
import type { CredentialDraft } from '@velmora/core/credentials/credential-form-records';
import {
  CREDENTIAL_KEPT_NOTE,
  CREDENTIAL_KIND_ARIA,
  CREDENTIAL_KIND_LABEL,
  CREDENTIAL_KIND_NOT_EDITABLE,
  CREDENTIAL_KINDS_FAILED,
  CREDENTIAL_KINDS_LOADING,
  CREDENTIAL_NAME_PLACEHOLDER,
  credentialKindNote,
} from '@velmora/core/credentials/credential-form-words';
import type { CredentialKindField } from '@velmora/core/credentials/credential-kinds';
import { Label } from '@velmora/ui/form/label';
import { NO_PASSWORD_MANAGER_PROPS } from '@velmora/ui/form/text-box/no-password-manager';
import { SecretInput } from '@velmora/ui/form/text-box/secret-input';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { Alert } from '@velmora/ui/modal/alert';
import { useId } from 'react';
import { CredentialNameField } from './credential-name-field';

export interface CredentialBasicTabProps {
  draft: CredentialDraft;
  isNew: boolean;
  /**
   * Serves both as the options of the select and as the lookup for the label of a saved
   * credential. If the draft's type is not in it, the raw type is shown instead.
   */
  kinds: readonly { value: string; label: string }[];
  /** The state of reading the credential kinds. The fields are not known before it is "ready". */
  kindsStatus: 'loading' | 'failed' | 'ready';
  /** The fields of the draft's kind. */
  fields: readonly CredentialKindField[];
  /**
   * Extra text under the fields. An empty string, which is also the default, draws nothing.
   */
  note?: string;
  onName(text: string): void;
  /**
   * Receives an empty string when the select reports no value.
   */
  onKind(value: string): void;
  /**
   * `key` is the field's own key, without the kind that is added to the React key.
   */
  onField(key: string, text: string): void;
}

/** The 基本 tab of a credential whose values are typed. */
export function CredentialBasicTab(props: CredentialBasicTabProps) {
  const { draft, isNew, kinds, kindsStatus, fields, note = '', onName, onKind, onField } = props;
  const kindId = useId();
  return (
    <div className="flex flex-col gap-4">
      <CredentialNameField name={draft.name} placeholder={CREDENTIAL_NAME_PLACEHOLDER} onChange={onName} />
      {isNew ? (
        <Label label={CREDENTIAL_KIND_LABEL} htmlFor={kindId}>
          <SelectGroup
            id={kindId}
            aria-label={CREDENTIAL_KIND_ARIA}
            value={draft.type || null}
            options={kinds}
            onChange={(value) => onKind(String(value ?? ''))}
          />
        </Label>
      ) : (
        kindsStatus !== 'loading' && (
          <p>{credentialKindNote(kinds.find(({ value }) => value === draft.type)?.label ?? draft.type)}</p>
        )
      )}
      {fields.map((field) => (
        // The key contains the kind, so that a field is not reused for another kind with the same field key.
        <KindField
          key={`${draft.type}|${field.key}`}
          field={field}
          text={fieldText(draft, field)}
          onChange={(text) => onField(field.key, text)}
        />
      ))}
      {kindsStatus === 'loading' && <StatusText role="status">{CREDENTIAL_KINDS_LOADING}</StatusText>}
      {kindsStatus === 'failed' && (
        <StatusText tone="error" role="alert">
          {CREDENTIAL_KINDS_FAILED}
        </StatusText>
      )}
      {kindsStatus === 'ready' && fields.length === 0 && (
        <Alert tone="warn">{CREDENTIAL_KIND_NOT_EDITABLE}</Alert>
      )}
      {note && (
        <StatusText size="xs" className="wrap-anywhere select-text">
          {note}
        </StatusText>
      )}
      {!isNew && <StatusText size="xs">{CREDENTIAL_KEPT_NOTE}</StatusText>}
    </div>
  );
}

/**
 * Draws one input for a field description. Each variant reports its value as a string, so the
 * draft holds text even for a number.
 */
function KindField({
  field: { label, kind, secret, options },
  text,
  onChange,
}: {
  field: CredentialKindField;
  text: string;
  onChange(text: string): void;
}) {
  // Called before the early return, because hooks must run in the same order whichever variant is
  // drawn.
  const id = useId();
  // The select uses null for "nothing chosen" while the draft uses an empty string, so the two are
  // converted in both directions.
  if (kind === 'select')
    return (
      <Label label={label} htmlFor={id}>
        <SelectGroup
          id={id}
          aria-label={label}
          value={text || null}
          options={options}
          onChange={(value) => onChange(String(value ?? ''))}
        />
      </Label>
    );
  // `secret` is tested before the number type, so a secret field of kind "number" still gets a
  // `SecretInput`.
  return (
    <Label label={label} htmlFor={id}>
      {secret ? (
        <SecretInput id={id} value={text} onChange={onChange} />
      ) : (
        <TextInput
          {...NO_PASSWORD_MANAGER_PROPS}
          id={id}
          type={kind === 'number' ? 'number' : 'text'}
          value={text}
          onChange={(typed) => onChange(String(typed))}
        />
      )}
    </Label>
  );
}
