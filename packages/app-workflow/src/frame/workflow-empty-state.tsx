/*
 * Fills the main area with a loading text, an invitation to choose or create a workflow, or an
 * error. Loading comes first, so an earlier error is hidden while a workflow is being read again.
 */
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { StatusText } from '@velmora/ui/form/status-text';
import { useStore } from 'zustand';
import { useEditorStore } from '../contexts/editor-context';
import { NEW_WORKFLOW_LABEL, useWorkflowActions } from '../actions/use-workflow-actions';

export interface WorkflowEmptyStateProps {
  /**
   * The button to try again opens this id, so with null only the button for a new workflow is
   * offered beside an error.
   */
  openId: string | null;
  /** True if the workflow is read, and only the code of its screen is still loading. */
  isComing: boolean;
}

/** The main area while no workflow is shown. */
export function WorkflowEmptyState({ openId, isComing }: WorkflowEmptyStateProps) {
  const editor = useEditorStore();
  const loading = useStore(editor, (state) => state.loading);
  // An empty text means that there is no error.
  const error = useStore(editor, (state) => state.error);
  // The button passes on only clicks whose detail is below 2. A double-click sends 1 and then 2,
  // so it creates one workflow, and a press by keyboard, with detail 0, still works.
  const { createWorkflow } = useWorkflowActions();

  return (
    <div className="flex flex-1 flex-col items-center justify-center gap-3 p-6 text-center text-muted">
      <Icon name="workflow" className="text-2xl" />
      {loading || isComing ? (
        <p role="status">載入中…</p>
      ) : (
        <>
          {error === '' ? (
            <p>先從左邊選一個工作流，或建立一個新的。</p>
          ) : (
            <StatusText tone="error" role="alert">
              {error}
            </StatusText>
          )}
          <div className="flex flex-wrap justify-center gap-2">
            {error !== '' && openId !== null && (
              <Button variant="outline" onClick={() => void editor.getState().open(openId)}>
                再試一次
              </Button>
            )}
            <Button onClick={({ detail }) => detail < 2 && void createWorkflow()}>
              <Icon name="plus" />
              {NEW_WORKFLOW_LABEL}
            </Button>
          </div>
        </>
      )}
    </div>
  );
}
