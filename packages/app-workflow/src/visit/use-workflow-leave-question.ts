import { leaveLosesWork, WORKFLOW_LEAVE_QUESTION } from '@velmora/core/workflow/workflow-address';
import { useMayLeave } from '@velmora/hooks/shared/use-may-leave';
import { useUnsavedForm } from '@velmora/hooks/shared/use-unsaved-work';
import { hasUnsavedWork } from '@velmora/hooks/workflow/node-form/node-settings-store';
import { useMemo } from 'react';
import type { WorkflowLeave } from '../contexts/leave-context';
import type { VisitStores } from './use-visit-stores';

/** Asks before unsaved work is left, including text in the window of a node. */
export function useWorkflowLeaveQuestion({
  editor,
  settings,
}: Pick<VisitStores, 'editor' | 'settings'>): WorkflowLeave {
  const mayLeave = useMayLeave();
  useUnsavedForm({
    hasUnsaved() {
      const { workflow, loading, graph } = editor.getState();
      // A person who may not edit has nothing to lose: their graph can only differ because it had to be repaired. While
      // the next workflow is being read, the person has already agreed to discard unsaved changes.
      return workflow?.may_edit === true && !loading && hasUnsavedWork(graph, settings);
    },
    question: WORKFLOW_LEAVE_QUESTION,
    losesWork: (to) => leaveLosesWork(editor.getState().openId, to),
  });

  return useMemo(() => ({ editor, settings, askBeforeMove: mayLeave }), [editor, settings, mayLeave]);
}
