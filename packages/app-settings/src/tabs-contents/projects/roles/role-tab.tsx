import { errorMessage } from '@velmora/core/http/failure-lines';
import { ROLES_LOAD_FAILED, ROLES_TAB_LEAD } from '@velmora/core/settings/project/roles/role-words';
import { useRoleTab } from '@velmora/hooks/settings/project/roles/use-role-tab';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { focusIsHeld } from '@velmora/ui/menu/leave-focus';
import { Skeleton } from '@velmora/ui/status/skeleton';
import { useEffect, useRef } from 'react';
import { FailureLine } from '../../failure-line';
import { ViewDeletionQuestion } from '../../view-deletion-question';
import type { ProjectTabProps } from '../detail/project-tab-props';
import { DeleteRoleConfirm } from './delete-role-confirm';
import { RoleCard } from './role-card';

/** 角色: what the members of a project may do. */
export function RoleTab({ projectId }: ProjectTabProps) {
  const { roles, cards, tab, shownCost, viewDeletion } = useRoleTab(projectId);
  const adder = useFocusAfterRemoval(cards.length);
  if (!roles.data)
    return roles.isError ? (
      <FailureLine words={errorMessage(roles.error, ROLES_LOAD_FAILED)} />
    ) : (
      <Skeleton rows={3} />
    );

  const { capabilities: catalog, can_manage: canManage } = roles.data;
  return (
    <div className="space-y-4">
      <div className="flex items-start justify-between gap-4">
        <StatusText>{ROLES_TAB_LEAD}</StatusText>
        {canManage && (
          <Button ref={adder} variant="outline" disabled={tab.newCard !== null} onClick={tab.addRole}>
            新增角色
          </Button>
        )}
      </div>
      <FailureLine words={tab.writeError} />
      <ul className="space-y-2">
        {cards.map(({ key, ...card }) => (
          <li key={key}>
            <RoleCard
              {...card}
              projectId={projectId}
              catalog={catalog}
              canManage={canManage}
              onSaved={(role) => tab.saved(key, role)}
              onDelete={() => void tab.askDelete(card.role)}
              onError={tab.failed}
            />
          </li>
        ))}
      </ul>

      {tab.deleting && (
        <DeleteRoleConfirm
          roleName={tab.deleting.label}
          cost={shownCost}
          onConfirm={() => void tab.confirmDelete()}
          onCancel={tab.cancelDelete}
        />
      )}
      {viewDeletion.stranded && (
        <ViewDeletionQuestion
          views={viewDeletion.stranded}
          busy={viewDeletion.sending}
          onConfirm={() => void tab.confirmViewDeletion()}
          onCancel={viewDeletion.cancel}
        />
      )}
    </div>
  );
}

/** A deleted role takes its card away, and the focus with it. The returned button then takes the focus. */
function useFocusAfterRemoval(count: number) {
  const button = useRef<HTMLButtonElement>(null);
  const before = useRef(count);
  useEffect(() => {
    if (count < before.current && !focusIsHeld()) button.current?.focus();
    before.current = count;
  }, [count]);
  return button;
}
