/*
 * Draws the roles of a project as a list of cards, with a button to add one and the questions that
 * come before a deletion. The hook useRoleTab owns the state, and the cards report saves, delete
 * requests and errors back to it through callbacks. Nothing but a placeholder is drawn until the
 * roles are read. A deletion first opens the question about its cost, and a second question
 * follows if views would be left without access.
 */
import { readOf } from '@velmora/core/async/read';
import { ROLES_LOAD_FAILED, ROLES_TAB_LEAD } from '@velmora/core/settings/project/roles/role-words';
import { useProjectGone } from '@velmora/hooks/settings/project/profile/use-project-gone';
import { useRoleTab } from '@velmora/hooks/settings/project/roles/use-role-tab';
import { Button } from '@velmora/ui/button/button';
import { useFocusAfterRemoval } from '@velmora/ui/button/use-focus-after-removal';
import { StatusText } from '@velmora/ui/form/status-text';
import { NotRead } from '@velmora/ui/status/not-read';
import { Skeleton } from '@velmora/ui/status/skeleton';
import { FailureLine } from '../../failure-line';
import { ViewDeletionQuestion } from '../../view-deletion-question';
import type { ProjectTabProps } from '../detail/project-tab-props';
import { DeleteRoleConfirm } from './delete-role-confirm';
import { RoleCard } from './role-card';

/** The 角色 tab: what the members of a project may do. */
export function RoleTab({ projectId, onGone }: ProjectTabProps) {
  // The hooks stand above the early return because React needs the same hooks in the same order at
  // each render. While newCard is set, the add button is disabled, so a second new role cannot be
  // started beside it.
  const { roles, cards, tab, shownCost, viewDeletion } = useRoleTab(projectId);
  useProjectGone(roles, onGone);
  // A deleted card takes the focused button with it. The hook watches the number of cards, and its
  // ref on the add button gives the focus a place to go.
  const adder = useFocusAfterRemoval(cards.length);
  const read = readOf(roles, ROLES_LOAD_FAILED);
  if (read.state !== 'loaded') return <NotRead read={read} reading={<Skeleton rows={3} />} />;

  // The right to manage comes with the answer of the site. Without it the add button is left out,
  // and the cards are told to be read-only.
  const { capabilities: catalog, can_manage: canManage } = read.value;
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
      {/* Without the role, the owners of these views would have no access to their tables, so the site would delete the
          views too. The person must agree to that first. */}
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
