import type { QueryClient } from '@tanstack/react-query';
import { serverMessage } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import type { AskToConfirm } from '@velmora/core/platform/platform-interfaces';
import { workflowAddress } from '@velmora/core/workflow/workflow-address';
import { watchForLateMove, type LateMoveParts } from './late-move';
import { deleteListedWorkflow, duplicateListedWorkflow } from './workflow-list';

export const COPY_FAILED = '建立複本失敗，請再試一次。';
export const DELETE_FAILED = '刪除失敗，請再試一次。';
/** The request may have arrived although nothing came back. */
export const MOVE_UNSURE = '網站沒有回應，可能已經完成了。再試一次不會重複。';

export interface CopyAndDeleteParts extends LateMoveParts {
  http: HttpClient;
  queryClient: QueryClient;
  askToConfirm: AskToConfirm;
  goToWorkflow(id: string): void;
  goToList(): void;
  /** Shows why nothing was copied or deleted. */
  showError(message: string): void;
}

/** 「建立複本」 and 「刪除」 of the open workflow. */
export function createCopyAndDeleteMoves(parts: CopyAndDeleteParts) {
  const { http, queryClient, askToConfirm, editor, goToWorkflow, goToList, showError } = parts;

  return {
    /** Ask before it: the copy takes the place of the open workflow, and unsaved changes stay behind. */
    async duplicateOpenWorkflow(): Promise<void> {
      const { workflow } = editor.getState();
      if (!workflow) return;
      const mayStillGo = watchForLateMove(parts);
      try {
        const { id } = await duplicateListedWorkflow(http, queryClient, workflow);
        if (await mayStillGo(workflowAddress(id))) goToWorkflow(id);
      } catch (error) {
        showError(moveFailureLine(error, COPY_FAILED));
      }
    },

    async deleteOpenWorkflow(): Promise<void> {
      const { workflow } = editor.getState();
      if (!workflow) return;
      const mayStillGo = watchForLateMove(parts);
      try {
        const isDeleted = await deleteListedWorkflow(http, queryClient, askToConfirm, workflow);
        if (isDeleted && (await mayStillGo(workflowAddress()))) goToList();
      } catch (error) {
        showError(moveFailureLine(error, DELETE_FAILED));
      }
    },
  };
}

/** The line for a workflow that was not made, copied or deleted, or of which nobody knows whether it was. */
export const moveFailureLine = (error: unknown, failed: string): string =>
  serverMessage(error, mayHaveBeenDone(error) ? MOVE_UNSURE : failed);
