import { fieldIdOf } from '../custom-table/field-layout/field-layout';
import { mergedList } from '../form/merged-list';
import { sentGrantList, sameGrantList } from '../permission/grant-list';
import { granteeKey, namesPeople } from '../permission/grantee-kinds';
import type { Grant, GranteeKind, PermissionOption, SentGrant } from '../permission/permission-answer';
import { EDIT_PERMISSION } from '../permission/permission-sets';
import type { FieldPermissions } from './field-permissions';
import type { ViewBody } from './view-endpoints';

// The data of the tab 欄位權限. Each field can have its own Grant List, and so can each option of a 選項 field.

const FIELD_VIEW = 'view';
const FIELD_EDIT = EDIT_PERMISSION;
export const FIELD_PERMISSION_READ_FAILED = '讀不到欄位權限，請重新開啟設定。';

export type FieldPermissionEntry = FieldPermissions['entries'][number];

/** Null if a field uses the Grant List of the view, or an option that of its field. */
export type OwnLists = Readonly<Record<string, readonly Grant[] | null>>;

export interface FieldLists {
  /** By the token of the field: the saved lists and the current ones. */
  saved: OwnLists;
  current: OwnLists;
  /** By `optionKeyOf`: the saved and the current lists of the options. */
  optionSaved: OwnLists;
  optionCurrent: OwnLists;
}

/** `token` is that of the field to which the option belongs. */
export const optionKeyOf = (token: string, optionId: string): string => `${fieldIdOf(token)}:${optionId}`;

export const fieldListsOf = (entries: readonly FieldPermissionEntry[]): FieldLists => {
  const lists = Object.fromEntries(entries.map(({ token, list }) => [token, list]));
  const optionLists = Object.fromEntries(
    entries.flatMap(({ token, options = [] }) =>
      options.map(({ id, list }) => [optionKeyOf(token, id), list]),
    ),
  );
  return { saved: lists, current: lists, optionSaved: optionLists, optionCurrent: optionLists };
};

/** These lists only contain people, because an agent has the permissions of its owner. */
const ofPeople = (rows: readonly Grant[], kinds: readonly GranteeKind[]) =>
  rows.filter(({ kind }) =>
    namesPeople(kinds.find(({ value }) => value === kind) ?? { value: kind, label: '' }),
  );

const withWord = (rows: readonly Grant[], word: string): Grant[] =>
  rows.map((row) => ({ ...row, words: [word] }));

/** The initial list of a field that no longer uses the one of the view. `viewRows` is the Grant List of the view. */
export const startingFieldRows = (
  entry: Pick<FieldPermissionEntry, 'is_system'>,
  viewRows: readonly Grant[],
  kinds: readonly GranteeKind[],
): Grant[] => withWord(ofPeople(viewRows, kinds), entry.is_system ? FIELD_VIEW : FIELD_EDIT);

/**
 * The initial list of an option that no longer uses the one of its field. It contains everybody who may change the
 * field.
 */
export const startingOptionRows = (
  fieldList: readonly Grant[] | null,
  viewRows: readonly Grant[],
  kinds: readonly GranteeKind[],
): Grant[] =>
  withWord(
    fieldList ? fieldList.filter(({ words }) => words.includes(FIELD_EDIT)) : ofPeople(viewRows, kinds),
    FIELD_EDIT,
  );

/** Only 檢視 can be given for fields that the site fills in, because nobody can change them. */
export const systemFieldPermissions = (words: readonly PermissionOption[]): PermissionOption[] =>
  words.filter(({ value }) => value === FIELD_VIEW);

const changedKeys = (saved: OwnLists, current: OwnLists): string[] =>
  Object.keys(current).filter((key) => {
    const [was = null, now = null] = [saved[key], current[key]];
    return was && now ? !sameGrantList(was, now) : was !== now;
  });

export const fieldListsChanged = ({ saved, current, optionSaved, optionCurrent }: FieldLists): boolean =>
  changedKeys(saved, current).length > 0 || changedKeys(optionSaved, optionCurrent).length > 0;

/**
 * Contains only what was changed here. An edited list is made from the newest one when the request is sent, so that it
 * keeps what others have changed in it.
 */
export function fieldPermissionPiece(
  { saved, current, optionSaved, optionCurrent }: FieldLists,
  readNewest: () => Promise<FieldLists>,
): Pick<ViewBody, 'field_grants' | 'option_grants'> {
  const tokens = changedKeys(saved, current);
  const optionKeys = changedKeys(optionSaved, optionCurrent);
  return {
    ...(tokens.length > 0 && {
      async field_grants() {
        const newest = (await readNewest()).saved;
        return Object.fromEntries(tokens.map((key) => [key, listOver(key, saved, current, newest)]));
      },
    }),
    ...(optionKeys.length > 0 && {
      async option_grants() {
        const newest = (await readNewest()).optionSaved;
        const byField: Record<string, Record<string, SentGrant[] | null>> = {};
        for (const key of optionKeys) {
          const end = key.indexOf(':');
          const ofField = (byField[key.slice(0, end)] ??= {});
          ofField[key.slice(end + 1)] = listOver(key, optionSaved, optionCurrent, newest);
        }
        return byField;
      },
    }),
  };
}

/** A field that did not have its own list before gets the list as it is shown. */
function listOver(key: string, saved: OwnLists, current: OwnLists, latest: OwnLists): SentGrant[] | null {
  const [before, changed, newest] = [saved[key], current[key], latest[key]];
  if (!changed) return null;
  return sentGrantList(before && newest ? mergedList({ before, changed, newest }, granteeKey) : changed);
}
