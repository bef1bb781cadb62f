import { useLayoutEffect, useRef, useState } from 'react';
import type { WorkflowDialogsParts } from '../contexts/dialogs-context';
import type { VisitStores } from './use-visit-stores';

type DialogHandlers = Omit<WorkflowDialogsParts, 'store'>;

/** What the dialogs of the app do to the open workflow. */
export function useDialogHandlers(
  { editor, watched: { flows, stream, oldGraph } }: VisitStores,
  openId: string | null,
): DialogHandlers {
  const addressed = useRef(openId);
  useLayoutEffect(() => {
    addressed.current = openId;
  }, [openId]);

  const [handlers] = useState((): DialogHandlers => {
    return {
      viewVersion(record) {
        // The colours of a run may not lie on a graph that it never ran.
        flows.forget();
        stream.leave();
        oldGraph.getState().showVersion(record);
      },
      restored(workflowId) {
        if (addressed.current !== workflowId) return;
        oldGraph.getState().leave();
        void editor.getState().open(workflowId);
      },
      permissionsSaved(workflowId) {
        if (editor.getState().workflow?.id === workflowId) void editor.getState().refresh();
      },
    };
  });
  return handlers;
}
