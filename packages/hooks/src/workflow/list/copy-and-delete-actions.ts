import type { QueryClient } from '@tanstack/react-query';
import { serverMessage } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import type { AskToConfirm } from '@velmora/core/platform/platform-interfaces';
import { viewDeleteQuestion } from '@velmora/core/table-view/view-words';
import { atPress, type Press } from '@velmora/core/web/press/at-press';
import { keepWordsAhead, stopWritingAhead } from '@velmora/core/web/write-ahead';
import { workflowAddress } from '@velmora/core/workflow/workflow-address';
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import type { EditorStore } from '../editor-store';
import { deleteListedWorkflow, duplicateListedWorkflow, ifStillListed } from './workflow-list';

export const COPY_FAILED = '建立複本失敗，請再試一次。';
export const DELETE_FAILED = '刪除失敗，請再試一次。';
/** Shown if there was no response, because the workflow may have been created. */
export const MAKE_UNSURE = '網站沒有回應，工作流可能已經建立了。再試以前，請先看看左邊的列表。';

export interface CopyAndDeleteParts {
  http: HttpClient;
  editor: EditorStore;
  queryClient: QueryClient;
  askToConfirm: AskToConfirm;
  goToWorkflow(id: string): void;
  goToList(): void;
}

/** The actions 「建立複本」 and 「刪除」 of the open workflow. */
export function createCopyAndDeleteActions(parts: CopyAndDeleteParts) {
  const { http, queryClient, askToConfirm, editor, goToWorkflow, goToList } = parts;

  return {
    /** The copy is opened in place of the current workflow, so the caller must first ask about unsaved changes. */
    async duplicateOpenWorkflow(): Promise<void> {
      const { workflow } = editor.getState();
      if (!workflow) return;
      const open = openerOf(atPress(), goToWorkflow);
      try {
        open(await duplicateListedWorkflow(http, queryClient, workflow));
      } catch (error) {
        stopWritingAhead();
        editor.getState().tellRefusal(workflow, serverMessage(error, COPY_FAILED, MAKE_UNSURE));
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
        const reason = serverMessage(error, DELETE_FAILED);
        const { tellRefusal, dismissError } = editor.getState();
        tellRefusal(workflow, reason);
        // Without a response, it may be deleted. If the list then has it, it is not.
        if (mayHaveBeenDone(error))
          ifStillListed(queryClient, workflow.id, () => editor.getState().error === reason && dismissError());
      }
    },
  };
}

/** Opens the new workflow, or offers it in a toast if the person has opened something else meanwhile. */
export const openerOf =
  (press: Press, goToWorkflow: (id: string) => void) =>
  ({ id, name }: Pick<WorkflowRecord, 'id' | 'name'>): void =>
    press.ifStillWaiting(
      () => {
        keepWordsAhead();
        goToWorkflow(id);
      },
      { title: `已建立「${name}」`, to: workflowAddress(id) },
    );
