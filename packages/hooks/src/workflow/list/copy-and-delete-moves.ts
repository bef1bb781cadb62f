import type { QueryClient } from '@tanstack/react-query';
import { serverMessage } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { AskToConfirm } from '@velmora/core/platform/platform-interfaces';
import { viewDeleteQuestion } from '@velmora/core/table-view/view-words';
import { atPress } from '@velmora/core/web/press/at-press';
import type { Press } from '@velmora/core/web/press/presses';
import { workflowAddress } from '@velmora/core/workflow/workflow-address';
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import type { EditorStore } from '../editor-store';
import { deleteListedWorkflow, duplicateListedWorkflow } from './workflow-list';

export const COPY_FAILED = '建立複本失敗，請再試一次。';
export const DELETE_FAILED = '刪除失敗，請再試一次。';
/** Shown if there was no response, because the site may have done it. */
export const MOVE_UNSURE = '網站沒有回應，可能已經完成了。再試一次不會重複。';

export interface CopyAndDeleteParts {
  http: HttpClient;
  editor: EditorStore;
  queryClient: QueryClient;
  askToConfirm: AskToConfirm;
  goToWorkflow(id: string): void;
  goToList(): void;
  /** Shows why the workflow could not be copied or deleted. */
  showError(message: string): void;
}

/** The actions 「建立複本」 and 「刪除」 of the open workflow. */
export function createCopyAndDeleteMoves(parts: CopyAndDeleteParts) {
  const { http, queryClient, askToConfirm, editor, goToWorkflow, goToList, showError } = parts;

  return {
    /** The copy is opened in place of the current workflow, so the caller must first ask about unsaved changes. */
    async duplicateOpenWorkflow(): Promise<void> {
      const { workflow } = editor.getState();
      if (!workflow) return;
      const open = openerOf(atPress(), goToWorkflow);
      try {
        open(await duplicateListedWorkflow(http, queryClient, workflow, open));
      } catch (error) {
        showError(moveFailureLine(error, COPY_FAILED));
      }
    },

    async deleteOpenWorkflow(): Promise<void> {
      const { workflow } = editor.getState();
      if (!workflow) return;
      if (!(await askToConfirm.ask(viewDeleteQuestion('工作流', workflow.name)))) return;
      const press = atPress();
      try {
        await deleteListedWorkflow(http, queryClient, workflow.id);
        press.ifStillWaiting(goToList, {
          title: `已刪除「${workflow.name}」`,
          label: '回到列表',
          to: workflowAddress(),
        });
      } catch (error) {
        showError(moveFailureLine(error, DELETE_FAILED));
      }
    },
  };
}

/** Opens the new workflow, or offers it in a toast if the person has opened something else meanwhile. */
export const openerOf =
  (press: Press, goToWorkflow: (id: string) => void) =>
  ({ id, name }: Pick<WorkflowRecord, 'id' | 'name'>): void =>
    press.ifStillWaiting(() => goToWorkflow(id), { title: `已建立「${name}」`, to: workflowAddress(id) });

/** The error message if a workflow could not be created, copied or deleted, or if that is not known. */
export const moveFailureLine = (error: unknown, failed: string): string =>
  serverMessage(error, failed, MOVE_UNSURE);
