/*
 * Asks for confirmation before a page is duplicated, archived or deleted, and runs the matching
 * action of the store once the user agrees.
 */
import { pageLifecycleWords } from '@velmora/core/document/page-lifecycle-words';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import type { PageActionsStore } from '@velmora/hooks/document/actions/page-actions-store';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { useStore } from 'zustand';

/**
 * The order has no effect on behavior, but the spelling does: `duplicate` becomes the method name
 * `duplicatePage` when the user confirms.
 */
const KINDS = ['duplicate', 'archive', 'delete'] as const;

export function PageLifecycleDialogs({ actions, page }: { actions: PageActionsStore; page: SidebarPageRow }) {
  const dialog = useStore(actions, (state) => state.dialog);
  // Words are worked out for closed confirmations too, so `pageLifecycleWords` must cope with the
  // page in any state in which this component is rendered.
  return KINDS.map((kind) => {
    const { title, message, confirm } = pageLifecycleWords(kind, page);
    return (
      <ConfirmDialog
        key={kind}
        open={dialog === kind}
        danger={kind === 'delete'}
        title={title}
        message={message}
        confirmLabel={confirm}
        onConfirm={() => void actions.getState()[`${kind}Page`]()}
        onCancel={actions.getState().closeDialog}
      />
    );
  });
}
