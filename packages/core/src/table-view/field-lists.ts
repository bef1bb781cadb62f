import { fieldIdOf } from '../custom-table/field-layout/field-layout';
import { changedGrantees, sentGrantList, sameGrantList } from '../permission/grant-list';
import { namesPeople } from '../permission/grantee-kinds';
import type {
  Grant,
  Grantee,
  GranteeKind,
  PermissionOption,
  SentGrant,
} from '../permission/permission-answer';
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
  /** The same for options, by `optionKeyOf`. */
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

const asSent = (list: readonly Grant[] | null | undefined): SentGrant[] | null =>
  list ? sentGrantList(list) : null;

/** Sends only what was changed here, so that changes from other windows are kept. */
export function fieldPermissionPiece(
  lists: FieldLists,
): Pick<ViewBody, 'field_grants' | 'option_grants' | 'changed_field_grants'> {
  const { saved, current, optionSaved, optionCurrent } = lists;
  const tokens = changedKeys(saved, current);
  const optionKeys = changedKeys(optionSaved, optionCurrent);
  const byField: NonNullable<ViewBody['option_grants']> = {};
  for (const key of optionKeys) {
    const end = key.indexOf(':');
    (byField[key.slice(0, end)] ??= {})[key.slice(end + 1)] = asSent(optionCurrent[key]);
  }
  const edited = [
    ...tokens.flatMap((key) => editedGrantees(key, saved, current)),
    ...optionKeys.flatMap((key) => editedGrantees(key, optionSaved, optionCurrent)),
  ];
  return {
    ...(tokens.length > 0 && {
      field_grants: Object.fromEntries(tokens.map((token) => [token, asSent(current[token])])),
    }),
    ...(optionKeys.length > 0 && { option_grants: byField }),
    ...(edited.length > 0 && { changed_field_grants: Object.fromEntries(edited) }),
  };
}

/** Empty if the field did not have its own list before, or no longer has one. */
function editedGrantees(key: string, saved: OwnLists, current: OwnLists): [string, Grantee[]][] {
  const [was, now] = [saved[key], current[key]];
  return was && now ? [[key, changedGrantees(now, was)]] : [];
}
