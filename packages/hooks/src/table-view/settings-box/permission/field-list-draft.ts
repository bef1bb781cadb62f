/*
 * Joins the rows of one field or one option with the commands that edit them, so that the same
 * kind of panel can edit either. The values come from the state the caller passes in, and the
 * commands from the store, with the token and the option id already filled in. A command changes
 * the store, and the panel sees the result only when a draft is built again from the newer state.
 */
import { isSameGrantee } from '@velmora/core/permission/grantee-kinds';
import type { Grant, Grantee } from '@velmora/core/permission/permission-answer';
import { optionKeyOf, type FieldPermissionEntry } from '@velmora/core/table-view/field-lists';
import type { FieldPermissionStore, FieldPermissionValues } from './field-permission-store';

// The drafts for the panel that edits a Grant List.

type Shown = Pick<
  FieldPermissionValues,
  'mayManage' | 'kinds' | 'candidateStatus' | 'candidateKinds' | 'candidates'
>;

/** What the panel shows in addition to the list. */
const listShown = (
  { mayManage, kinds, candidateStatus, candidateKinds, candidates }: Shown,
  store: FieldPermissionStore,
) => ({
  status: 'ready' as const,
  readAgain: store.getState().readAgain,
  mayManage,
  kinds,
  candidateStatus,
  candidateKinds,
  candidates,
});

const permissionOptionsOf = (
  {
    permissionOptions,
    systemPermissions,
  }: Pick<FieldPermissionValues, 'permissionOptions' | 'systemPermissions'>,
  entry: Pick<FieldPermissionEntry, 'is_system'>,
) => (entry.is_system ? systemPermissions : permissionOptions);

/**
 * Null is the list of a card that uses another list, and becomes an empty array here. The copy is
 * shallow, so its rows are still the objects of the store and must not be changed in place.
 */
const copyOf = (list: readonly Grant[] | null | undefined): Grant[] => [...(list ?? [])];

/** The Grant List of a field's card. */
export function fieldListDraft(
  state: Shown & Pick<FieldPermissionValues, 'current' | 'permissionOptions' | 'systemPermissions'>,
  entry: FieldPermissionEntry,
  store: FieldPermissionStore,
) {
  const { add, changePermissions, remove, findPerson } = store.getState();
  const { token } = entry;
  return {
    ...listShown(state, store),
    grants: copyOf(state.current[token]),
    permissionOptions: permissionOptionsOf(state, entry),
    add: (grant: Grant) => add(token, grant),
    changePermissions: (grantee: Grantee, permissions: readonly string[]) =>
      changePermissions(token, grantee, permissions),
    remove: (grantee: Grantee) => remove(token, grantee),
    findPerson,
  };
}

/** The Grant List of one option of a field. `token` is that of the field. */
export const optionListDraft = (
  state: Shown & Pick<FieldPermissionValues, 'optionCurrent' | 'permissionsForOptions'>,
  store: FieldPermissionStore,
  token: string,
  optionId: string,
) => ({
  ...listShown(state, store),
  grants: copyOf(state.optionCurrent[optionKeyOf(token, optionId)]),
  permissionOptions: state.permissionsForOptions,
  ...optionListCommands(store, token, optionId),
});

function optionListCommands(store: FieldPermissionStore, token: string, optionId: string) {
  const { addOption, removeOption, findPerson } = store.getState();
  return {
    add: (grant: Grant) => addOption(token, optionId, grant),
    /** Replaces the permissions of the grantee. Does nothing if it is not in the list. */
    changePermissions(grantee: Grantee, permissions: readonly string[]) {
      // The list is read when the command runs, not when the draft was built, so an edit made in
      // between is kept.
      const list = store.getState().optionCurrent[optionKeyOf(token, optionId)] ?? [];
      const row = list.find((each) => isSameGrantee(each, grantee));
      // The store has no command for the permissions of an option, so the whole row is given again
      // with new `words`. For a member, `addOption` also works out `member` again from the
      // candidates.
      if (row) addOption(token, optionId, { ...row, words: [...permissions] });
    },
    remove: (grantee: Grantee) => removeOption(token, optionId, grantee),
    findPerson,
  };
}
