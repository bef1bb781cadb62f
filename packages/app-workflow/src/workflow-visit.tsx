/*
 * Builds the stores of a visit, ties them to the id in the address and passes them down through
 * four contexts. `useVisitStores` has to come first, because the other hooks take its stores or a
 * part of them. A new `openId` replaces no store: it goes to `useFollowedAddress`, which has the
 * editor follow it, and to the frame.
 */
import { WorkflowDialogsContext } from './contexts/dialogs-context';
import { WorkflowEditorContext } from './contexts/editor-context';
import { WorkflowLeaveContext } from './contexts/leave-context';
import { WorkflowRunContext } from './contexts/run-context';
import { WorkflowFrame } from './frame/workflow-frame';
import { useDialogParts } from './visit/use-dialog-parts';
import { useFollowedAddress } from './visit/use-followed-address';
import { useRunPanelSwitch } from './visit/use-run-panel-switch';
import { useVisitStores } from './visit/use-visit-stores';
import { useWorkflowLeaveQuestion } from './visit/use-workflow-leave-question';

/** One visit to the workflows. Its stores are kept while the person moves within the app. */
export function WorkflowVisit({ openId }: { openId: string | null }) {
  const stores = useVisitStores();
  const { editor, settings, watched } = stores;
  const runPanel = useRunPanelSwitch(watched.runState);
  // Its layout effect also runs on mount, so the first workflow is opened in the same way as each
  // later one.
  useFollowedAddress(stores, openId);
  const leave = useWorkflowLeaveQuestion(stores);
  const dialogs = useDialogParts(stores);

  return (
    <WorkflowEditorContext value={editor}>
      <WorkflowRunContext value={watched}>
        <WorkflowLeaveContext value={leave}>
          <WorkflowDialogsContext value={dialogs}>
            <WorkflowFrame openId={openId} settings={settings} runPanel={runPanel} />
          </WorkflowDialogsContext>
        </WorkflowLeaveContext>
      </WorkflowRunContext>
    </WorkflowEditorContext>
  );
}
