/*
 * Creates the stores of one visit and hands them out as a single object. The editor store comes
 * first, because the store for the node window takes its graph and `typeOf` from it, and
 * `useWatchedRun` then takes the editor. An effect reads the node types and tries again for as
 * long as that is needed.
 */
import { useQueryClient } from '@tanstack/react-query';
import { retryWhileNeeded } from '@velmora/core/platform/retry-while-needed';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { useConnectivity } from '@velmora/hooks/platform/connectivity-context';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { createEditorStore, type EditorStore } from '@velmora/hooks/workflow/editor-store';
import { putWorkflowInList } from '@velmora/hooks/workflow/list/workflow-list';
import {
  createNodeSettingsStore,
  hasUnsavedWork,
  type NodeSettingsStore,
} from '@velmora/hooks/workflow/node-form/node-settings-store';
import { useWatchedRun, type WatchedRun } from '@velmora/hooks/workflow/run/use-watched-run';
import {
  createWorkflowDialogsStore,
  type WorkflowDialogsStore,
} from '@velmora/hooks/workflow/workflow-dialogs-store';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useEffect, useState } from 'react';

export interface VisitStores {
  editor: EditorStore;
  /** The window of a node, with its unsaved text. */
  settings: NodeSettingsStore;
  dialogs: WorkflowDialogsStore;
  watched: WatchedRun;
}

export function useVisitStores(): VisitStores {
  const http = useHttpClient();
  const queryClient = useQueryClient();
  const socket = useWorkspaceServices()?.socket ?? null;
  const isShown = useIsMounted();
  const [stores] = useState(() => {
    const editor = createEditorStore({
      http,
      onWorkflow: (record) => void putWorkflowInList(queryClient, record),
      // `graph` and `settings` are assigned only below, so the editor store must not call this
      // while it is being created.
      hasTypedWork: () => hasUnsavedWork(graph, settings),
      isShown,
    });
    const { graph, typeOf } = editor.getState();
    const settings = createNodeSettingsStore({ graph, typeOf });
    return { editor, settings, dialogs: createWorkflowDialogsStore() };
  });
  const watched = useWatchedRun({ editor: stores.editor, http, socket, queryClient });
  const connectivity = useConnectivity();
  useEffect(() => {
    // Without the node types, every card shows a question mark, and no node can be added.
    const readTypes = async () => !(await stores.editor.getState().nodeTypesRead());
    void readTypes();
    // What this returns is the cleanup of the effect, so the retries of an old connectivity do not
    // go on beside the new ones.
    return retryWhileNeeded(connectivity, readTypes);
  }, [stores, connectivity]);

  // The object is built on the first render only. Its identity therefore stays the same, and
  // effects and memos that depend on its members do not run again on each render.
  const [all] = useState(() => ({ ...stores, watched }));
  return all;
}
