import { useMemo } from 'react';
import { WorkflowDialogsContext } from './contexts/dialogs-context';
import { WorkflowEditorContext } from './contexts/editor-context';
import { WorkflowLeaveContext } from './contexts/leave-context';
import { WorkflowRunContext } from './contexts/run-context';
import { WorkflowFrame } from './frame/workflow-frame';
import { useDialogHandlers } from './visit/use-dialog-handlers';
import { useFollowedAddress } from './visit/use-followed-address';
import { useVisitStores } from './visit/use-visit-stores';
import { useWorkflowLeaveQuestion } from './visit/use-workflow-leave-question';

/** One visit of the workflows. What it holds outlives every move inside the app. */
export function WorkflowVisit({ openId }: { openId: string | null }) {
  const stores = useVisitStores();
  const { editor, dialogs, watched } = stores;
  useFollowedAddress(stores, openId);
  const leave = useWorkflowLeaveQuestion(stores, openId);
  const handlers = useDialogHandlers(stores, openId);
  const dialogParts = useMemo(() => ({ store: dialogs, ...handlers }), [dialogs, handlers]);

  return (
    <WorkflowEditorContext value={editor}>
      <WorkflowRunContext value={watched}>
        <WorkflowLeaveContext value={leave}>
          <WorkflowDialogsContext value={dialogParts}>
            <WorkflowFrame />
          </WorkflowDialogsContext>
        </WorkflowLeaveContext>
      </WorkflowRunContext>
    </WorkflowEditorContext>
  );
}
