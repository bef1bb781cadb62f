/*
 * Asks whether to delete a role once its cost is known. While `cost` is null the dialog shows a
 * loading line and cannot be confirmed; afterwards `Cost` lists the losses, any views that go with
 * the role, and a verdict.
 */
import {
  roleDeleteCostLines,
  roleDeleteStrandsViews,
  roleDeleteTitle,
  roleDeleteVerdict,
} from '@velmora/core/settings/project/roles/role-delete-cost';
import type { RoleDeleteCost } from '@velmora/core/settings/project/roles/role-requests';
import {
  ROLE_DELETE_CONFIRM_LABEL,
  ROLE_DELETE_COST_LOADING,
} from '@velmora/core/settings/project/roles/role-words';
import { StatusText } from '@velmora/ui/form/status-text';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { StrandedViewList } from '../../view-deletion-question';

export interface DeleteRoleConfirmProps {
  roleName: string;
  /** Null while it is being read. */
  cost: RoleDeleteCost | null;
  /**
   * The dialog is open for as long as it is mounted, so the parent must remove it after either
   * callback.
   */
  onConfirm(): void;
  onCancel(): void;
}

/** Says what deleting a role would take away. */
export const DeleteRoleConfirm = ({ roleName, cost, onConfirm, onCancel }: DeleteRoleConfirmProps) => (
  <ConfirmDialog
    open
    danger
    title={roleDeleteTitle(roleName)}
    confirmLabel={ROLE_DELETE_CONFIRM_LABEL}
    confirmDisabled={!cost}
    onConfirm={onConfirm}
    onCancel={onCancel}
  >
    {cost ? <Cost cost={cost} /> : <StatusText role="status">{ROLE_DELETE_COST_LOADING}</StatusText>}
  </ConfirmDialog>
);

/**
 * Drawn only with a loaded cost. The warning box and the list of views each appear only if they
 * have something to say; the verdict is always shown.
 */
function Cost({ cost }: { cost: RoleDeleteCost }) {
  const lines = roleDeleteCostLines(cost);
  return (
    <>
      {lines.length > 0 && (
        <ul className="rounded-md bg-warning-wash px-3 py-2 text-warning-ink">
          {lines.map(({ key, text }) => (
            <li key={key}>{text}</li>
          ))}
        </ul>
      )}
      {roleDeleteStrandsViews(cost) && (
        <div>
          <p>這些視圖會一起刪除，資料表和資料都會留著：</p>
          <StrandedViewList views={cost.stranded_views} />
        </div>
      )}
      <p>{roleDeleteVerdict(cost)}</p>
    </>
  );
}
