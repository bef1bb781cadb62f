import type { FieldKind } from '@velmora/core/workflow/node-form/field-kinds';
import { lazyPart } from '@velmora/shell/frame/lazy-part';
import type { ComponentType } from 'react';
import { BooleanField } from './boolean-field';
import { CredentialField } from './credential-field';
import type { FieldProps } from './field-props';
import { JsonField } from './json-field';
import { NoticeField } from './notice-field';
import { NumberField } from './number-field';
import { PasswordField } from './password-field';
import { SelectField } from './select-field';
import { TextField } from './text-field';
import { TextareaField } from './textarea-field';

/** The control of each kind. Those with fields inside themselves load late, since they draw the renderer again. */
export const FIELD_COMPONENTS: Readonly<Partial<Record<FieldKind, ComponentType<FieldProps>>>> = {
  text: TextField,
  password: PasswordField,
  textarea: TextareaField,
  number: NumberField,
  boolean: BooleanField,
  select: SelectField,
  json: JsonField,
  credential: CredentialField,
  notice: NoticeField,
  code: lazyPart(async () => (await import('./code-editor')).CodeEditor),
};
