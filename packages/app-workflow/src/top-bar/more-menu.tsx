/*
 * Draws the menu of actions for the open workflow, and the question that comes before a copy. The
 * rows are built from the workflow's data and a set of callbacks, which show a dialog through the
 * dialogs store or call a workflow action. Copying takes one more step: its row only opens the
 * question, and the confirmation starts the copy.
 */
import { writeAhead } from '@velmora/core/web/write-ahead';
import { workflowMenuRows } from '@velmora/core/workflow/list/workflow-menu-rows';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { useClipboard, useLinkOpening } from '@velmora/hooks/platform/platform-context';
import { useCopy } from '@velmora/hooks/shared/use-copy';
import { useGraph } from '@velmora/hooks/workflow/graph/use-graph';
import { makeTestFormOpening } from '@velmora/hooks/workflow/run/test-form-opening';
import type { WorkflowDialogName } from '@velmora/hooks/workflow/workflow-dialogs-store';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { Icon } from '@velmora/ui/button/icon';
import { StatusText } from '@velmora/ui/form/status-text';
import { ActionMenu } from '@velmora/ui/menu/action-menu';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useWorkflowDialogs } from '../contexts/dialogs-context';
import { useEditorStore } from '../contexts/editor-context';
import { DIALOGS } from '../dialogs/open-dialog';
import { useWorkflowActions } from '../actions/use-workflow-actions';

const TRIGGER_CLASS =
  'inline-flex size-7 shrink-0 cursor-pointer items-center justify-center rounded-md text-base text-muted transition-colors hover:bg-surface-hover hover:text-ink data-[state=open]:bg-surface-press';

/** The menu 「更多」. Use the workflow's id as its key, because a question about a copy belongs to one workflow. */
export function MoreMenu() {
  const workflow = useStore(useEditorStore(), (state) => state.workflow);
  const { store: dialogs } = useWorkflowDialogs();
  const { openCredentials, duplicateOpenWorkflow, deleteOpenWorkflow } = useWorkflowActions();
  const { pageData } = useWorkspacePage();
  const { copy, justCopied } = useCopy();
  const openTestForm = useTestFormOpening();
  const [isOpen, setOpen] = useState(false);
  // Separate from isOpen, because the question is drawn beside the menu and must not depend on the
  // menu being open.
  const [asksForCopy, setAsksForCopy] = useState(false);
  // This return has to come after all hooks, since React needs the same hooks to be called in
  // every render.
  if (!workflow) return null;

  // Gives a callback only for a dialog that DIALOGS has. For another name, workflowMenuRows gets
  // undefined in place of an action.
  const opener = (name: WorkflowDialogName) =>
    DIALOGS[name] ? () => dialogs.getState().show(name) : undefined;
  // Called only while the menu is open; a closed menu gets no rows. For isOwner, the workflow's
  // own is_owner wins even if it is false, and the owner's id is compared only if that field is
  // null or undefined.
  const rowsNow = () =>
    workflowMenuRows(
      {
        isOwner: workflow.is_owner ?? workflow.owner?.id === pageData.currentUser.id,
        hasPermissionsWindow: workflow.permissions !== undefined,
        webhooks: workflow.webhooks,
        forms: workflow.forms,
        isCopied: justCopied,
      },
      {
        openPermissions: opener('permissions'),
        openSettings: opener('workflowSettings'),
        openVersions: opener('versions'),
        duplicate: () => setAsksForCopy(true),
        openExport: opener('export'),
        openImport: opener('import'),
        credentials: () => void openCredentials(),
        copy: (address, key) => void copy(address, key),
        openTestForm: (form) => void openTestForm(form),
        remove: () => void deleteOpenWorkflow(),
      },
    );

  return (
    <>
      <ActionMenu
        open={isOpen}
        onOpenChange={setOpen}
        trigger={<Icon name="more" />}
        triggerLabel="更多"
        triggerClassName={TRIGGER_CLASS}
        rows={isOpen ? rowsNow() : []}
      />
      <CopyQuestion
        open={asksForCopy}
        name={workflow.name}
        onCancel={() => setAsksForCopy(false)}
        onConfirm={() => {
          // Closes the question first, as the copy is not awaited. writeAhead runs within the
          // press itself, before the asynchronous work starts.
          setAsksForCopy(false);
          writeAhead();
          void duplicateOpenWorkflow();
        }}
      />
    </>
  );
}

/**
 * Gathers the platform's services for the function that opens a test form. It is a hook, so it
 * must be called in every render of MoreMenu, before the early return.
 */
function useTestFormOpening() {
  const http = useHttpClient();
  const linkOpening = useLinkOpening();
  const clipboard = useClipboard();
  // May be undefined outside the workspace services; messages are then dropped silently.
  const toast = useWorkspaceServices()?.toast;
  return makeTestFormOpening({
    http,
    linkOpening,
    clipboard,
    showToast: (message) => void toast?.show(message),
  });
}

interface CopyQuestionProps {
  open: boolean;
  name: string;
  onConfirm: () => void;
  onCancel: () => void;
}

/**
 * Only the name is used here, so 出貨 is announced as 「出貨（複本）」. The open state and both callbacks
 * pass through to the dialog unchanged.
 */
function CopyQuestion({ name, ...question }: CopyQuestionProps) {
  const isUnsaved = useGraph(useEditorStore().getState().graph, ({ isDirty }) => isDirty);
  return (
    <ConfirmDialog
      {...question}
      title="建立複本"
      confirmLabel="建立複本"
      message={`複本會叫做「${name}（複本）」，放在你的「私人」，一開始是停用的。`}
    >
      {isUnsaved && (
        <StatusText tone="warning">
          還沒儲存的變更不會複製過去。畫面會換去複本，這些變更就不見了。要一起帶過去，請先按「儲存」。
        </StatusText>
      )}
    </ConfirmDialog>
  );
}
