/*
 * Renders the row above a Grant List in which a new grant is put together: a kind, a grantee and a
 * set of permissions. The state lives in `useGrantPick`; this component passes each choice to the
 * hook and shows what comes back. The kind decides which candidates are offered and whether they
 * are found by email or by name. A finished pick leaves through `add`, which is given the caller's
 * `onAdd`.
 */
import { cn } from '@velmora/core/look/cn';
import { granteeKey } from '@velmora/core/permission/grantee-kinds';
import { candidateOption, personFinderBox, pickIsComplete } from '@velmora/core/permission/grantee-picks';
import type { Grant } from '@velmora/core/permission/permission-answer';
import {
  FIND_BY_EMAIL_PLACEHOLDER,
  FIND_BY_NAME_PLACEHOLDER,
  GRANT_LIST_ADD,
  GRANT_LIST_COLUMNS,
} from '@velmora/core/permission/permission-words';
import { AWAITS_ADDING } from '@velmora/core/web/document/late-blocks';
import { useGrantPick, type GrantPickInput } from '@velmora/hooks/permission/use-grant-pick';
import { Button } from '@velmora/ui/button/button';
import { ComboboxSelect } from '@velmora/ui/form/combobox/combobox-select';
import { InputGroup } from '@velmora/ui/form/input-group';
import { NO_PASSWORD_MANAGER_PROPS } from '@velmora/ui/form/text-box/no-password-manager';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { useMemo } from 'react';
import { PermissionPick } from './permission-pick';

/** A narrow tab has no room for three fields side by side. */
const STACKED_CLASS =
  '@max-md/rights:grid @max-md/rights:grid-cols-1 @max-md/rights:*:w-full @max-md/rights:*:max-w-none @max-md/rights:*:not-first:border-t @max-md/rights:*:not-first:border-l-0';

/**
 * Everything except `onAdd` is handed to the hook unchanged. `permissionOptions` is also read
 * here, for the checkboxes.
 */
export interface PermissionManageInputProps extends GrantPickInput {
  onAdd: (grant: Grant) => void;
}

/** Picks the kind, the grantee and the permissions, and adds them to a Grant List. */
export function PermissionManageInput({ onAdd, ...input }: PermissionManageInputProps) {
  // `offered` holds the candidates to list, while `picked` is the chosen grantee or null. They are
  // separate from `pick`, which holds the kind and the permission words.
  const {
    choices,
    pick,
    findsByEmail,
    offered,
    picked,
    finder,
    chooseKind,
    chooseCandidate,
    choosePermissions,
    add,
  } = useGrantPick(input);
  // Keeps the same option array between renders until `offered` changes, so typing or ticking
  // alone does not rebuild it.
  const options = useMemo(() => offered.map(candidateOption), [offered]);

  // The attribute on the wrapper carries the name of a grantee who is picked but not yet added;
  // with nobody picked its value is undefined and React leaves it out. An emptied kind is ignored,
  // because a pick needs a kind, but an emptied grantee is passed on as null to clear the pick.
  // The add button needs both a grantee and a complete pick: a person without a permission keeps
  // it disabled.
  return (
    <div
      {...{ [AWAITS_ADDING]: picked?.name }}
      data-test="permission-manage"
      className="flex items-end gap-2"
    >
      <InputGroup className={cn('min-w-0', STACKED_CLASS)}>
        <SelectGroup
          value={pick.kind}
          options={choices}
          onChange={(kind) => kind !== null && chooseKind(String(kind))}
          aria-label={GRANT_LIST_COLUMNS.kind}
          data-test="permission-manage-kind"
          className="w-28 @max-md/rights:w-full"
        />
        <ComboboxSelect
          {...NO_PASSWORD_MANAGER_PROPS}
          {...personFinderBox(findsByEmail, finder.status, finder.refusal)}
          value={picked && granteeKey(picked)}
          options={options}
          onChange={(key) => chooseCandidate(key === null ? null : String(key))}
          onSearch={finder.search}
          placeholder={findsByEmail ? FIND_BY_EMAIL_PLACEHOLDER : FIND_BY_NAME_PLACEHOLDER}
          aria-label={GRANT_LIST_COLUMNS.grantee}
          data-test="permission-manage-candidate"
          className="basis-0"
        />
        <PermissionPick
          value={pick.words}
          options={input.permissionOptions}
          onChange={choosePermissions}
          aria-label={GRANT_LIST_COLUMNS.word}
          data-test="permission-manage-words"
          className="w-44 max-w-1/3 shrink-0"
        />
      </InputGroup>
      <Button
        variant="outline"
        disabled={picked === null || !pickIsComplete(pick)}
        data-test="permission-manage-add"
        onClick={() => add(onAdd)}
      >
        {GRANT_LIST_ADD}
      </Button>
    </div>
  );
}
