import { useQueryClient } from '@tanstack/react-query';
import { reloadWorkflowList } from '@velmora/hooks/workflow/list/workflow-list';
import { useState } from 'react';
import type { WorkflowDialogsParts } from '../contexts/dialogs-context';
import type { VisitStores } from './use-visit-stores';

/** The callbacks of the app's dialogs. They may be called late, when another workflow is open. */
export function useDialogParts({
  editor,
  dialogs,
  watched: { flows, stream, oldGraph },
}: VisitStores): WorkflowDialogsParts {
  const queryClient = useQueryClient();
  const [parts] = useState((): WorkflowDialogsParts => ({
    store: dialogs,
    viewVersion(record) {
      // The colours of a run must not be shown on a graph that it did not use.
      flows.forget();
      stream.leave();
      oldGraph.getState().showVersion(record);
    },
    restored(workflowId) {
      if (editor.getState().openId === workflowId) {
        oldGraph.getState().leave();
        void editor.getState().open(workflowId);
      }
      void reloadWorkflowList(queryClient);
    },
    permissionsSaved(workflowId) {
      if (editor.getState().workflow?.id === workflowId) void editor.getState().refresh();
      void reloadWorkflowList(queryClient);
    },
  }));
  return parts;
}
