import { leaveLosesWork, WORKFLOW_LEAVE_QUESTION } from '@velmora/core/workflow/workflow-address';
import { answerLeave } from '@velmora/core/workspace/leave-question';
import { useAskToConfirm } from '@velmora/hooks/platform/platform-context';
import { hasUnsavedWork } from '@velmora/hooks/workflow/node-form/node-settings-store';
import { useLeaveQuestion } from '@velmora/shell/frame/leave-question/use-leave-question';
import { useCallback, useMemo } from 'react';
import { useStore } from 'zustand';
import type { WorkflowLeave } from '../contexts/leave-context';
import type { VisitStores } from './use-visit-stores';

/** Asks before a move takes unsaved work off the screen, also what is typed in the window of a node. */
export function useWorkflowLeaveQuestion({
  editor,
  settings,
}: Pick<VisitStores, 'editor' | 'settings'>): WorkflowLeave {
  const askToConfirm = useAskToConfirm();
  const { graph } = editor.getState();
  const unsavedNow = useCallback(() => {
    const { workflow, loading } = editor.getState();
    // Who may not edit has nothing to lose: their graph may only differ because it had to be mended. And while the next
    // workflow is being read, the person has already given up what was unsaved.
    return workflow?.may_edit === true && !loading && hasUnsavedWork(graph, settings);
  }, [editor, graph, settings]);
  // The answer depends on all three stores, so a change of any of them has to draw this again.
  useStore(editor, unsavedNow);
  useStore(graph, unsavedNow);
  const hasUnsaved = useStore(settings, unsavedNow);

  const losesWork = useCallback((to: string) => leaveLosesWork(editor.getState().askedFor, to), [editor]);
  useLeaveQuestion({ hasUnsaved, question: WORKFLOW_LEAVE_QUESTION, losesWork });

  return useMemo(
    () => ({
      editor,
      settings,
      askBeforeMove(to) {
        const question = { hasUnsaved: unsavedNow(), question: WORKFLOW_LEAVE_QUESTION, losesWork };
        return answerLeave(question, to, askToConfirm);
      },
    }),
    [editor, settings, unsavedNow, losesWork, askToConfirm],
  );
}
