import { useQuery } from '@tanstack/react-query';
import { useHttpClient } from '../../http/http-client-context';
import type { EditorStore } from '../editor-store';
import { useNodeTypeLookup } from '../graph/use-graph';
import { newWorkflowCredentialsQuery, workflowCredentialsQuery } from '../node-form/workflow-credentials';

/** What must be read from the site before a graph can be exported or imported. Read again whenever the dialog opens. */
export function useTransferReads(editor: EditorStore, workflowId: string, isImport = false) {
  const http = useHttpClient();
  const typeOf = useNodeTypeLookup(editor);
  const types = useQuery({
    queryKey: ['workflow', 'node-types-read'],
    async queryFn() {
      if (!(await editor.getState().nodeTypesRead())) throw new Error('The node types could not be read.');
      return true;
    },
  });
  const own = useQuery(workflowCredentialsQuery(http, workflowId));
  const ofNew = useQuery({ ...newWorkflowCredentialsQuery(http), enabled: isImport });
  const failed = [types, own, ofNew].filter((query) => query.isLoadingError);

  // Without the node types, it is not known which fields contain credentials.
  const canUse = types.data === true;
  return {
    typeOf,
    /** The credentials that the open workflow may use. Undefined until they and the node types have been read. */
    credentials: canUse ? own.data : undefined,
    newWorkflowCredentials: canUse ? ofNew.data : undefined,
    hasFailed: failed.length > 0,
    readAgain: () => failed.forEach((query) => void query.refetch()),
  };
}

export type TransferReads = ReturnType<typeof useTransferReads>;
