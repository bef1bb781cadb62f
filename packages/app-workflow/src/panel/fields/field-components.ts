import { CodeBox } from '@velmora/app-shared/code/code-box';
import type { FieldKind } from '@velmora/core/workflow/node-form/field-kinds';
import { lazyPart } from '@velmora/shell/frame/late-part/lazy-part';
import type { ComponentType } from 'react';
import { BooleanField } from './boolean-field';
import { preloadFieldBox } from './box/field-box';
import { CredentialField } from './credential-field';
import type { FieldProps } from './field-props';
import { JsonField } from './json-field';
import { NoticeField } from './notice-field';
import { NumberField } from './number-field';
import { PasswordField } from './password-field';
import { DynamicSelectField } from './site/dynamic-select-field';
import { SelectField } from './select-field';
import { TextField } from './text-field';
import { TextareaField } from './textarea-field';

/** Kinds that contain fields import the renderer, which imports this table, so they are loaded late. */
const LATE_FIELDS = {
  code: lazyPart(async () => (await import('./code-editor')).CodeEditor),
  keyValue: lazyPart(async () => (await import('./rows/key-value-field')).KeyValueField),
  collection: lazyPart(async () => (await import('./rows/collection-field')).CollectionField),
  group: lazyPart(async () => (await import('./rows/group-field')).GroupField),
  resourceLocator: lazyPart(async () => (await import('./site/resource-locator-field')).ResourceLocatorField),
  resourceMapper: lazyPart(async () => (await import('./site/resource-mapper-field')).ResourceMapperField),
};

/**
 * Loads the code of the fields ahead. Otherwise the window of a new node would open without its first text box, and
 * lose what is typed at once.
 */
export async function preloadFields(): Promise<void> {
  await Promise.all([
    preloadFieldBox(),
    ...[CodeBox, ...Object.values(LATE_FIELDS)].map((part) => part.preload()),
  ]);
}

/** The control for each kind of field. */
export const FIELD_COMPONENTS: Readonly<Record<FieldKind, ComponentType<FieldProps>>> = {
  text: TextField,
  password: PasswordField,
  textarea: TextareaField,
  number: NumberField,
  boolean: BooleanField,
  select: SelectField,
  json: JsonField,
  credential: CredentialField,
  notice: NoticeField,
  dynamicSelect: DynamicSelectField,
  ...LATE_FIELDS,
};
