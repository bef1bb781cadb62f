/*
 * Builds the workflow actions once and hands out the same set on later renders. Opening a workflow
 * or the credentials first asks whether the person may leave, then writes the address. Creating
 * shows the workflow under an early id before the site has answered, and puts the site's id in the
 * address later. Copying, deleting and importing are done by shared functions that get the same
 * `parts`. The open workflow is read from `leave.editor` when an action needs it.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useAddressWriter } from '@velmora/app-shared/address/use-address-writer';
import { earlyIds } from '@velmora/core/http/early-ids';
import { serverMessage } from '@velmora/core/http/failure-lines';
import { lateRefusalOf } from '@velmora/core/settings/settings-words';
import { settingsPath } from '@velmora/core/settings/settings-tabs';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { writeAhead } from '@velmora/core/web/write-ahead';
import { newWorkflowRecord } from '@velmora/core/workflow/workflow-record';
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { NEW_WORKFLOW_NAME } from '@velmora/core/workflow/list/workflow-list';
import { workflowAddress } from '@velmora/core/workflow/workflow-address';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { useAskToConfirm } from '@velmora/hooks/platform/platform-context';
import { useMayLeave } from '@velmora/hooks/shared/use-may-leave';
import {
  createCopyAndDeleteActions,
  MAKE_UNSURE,
} from '@velmora/hooks/workflow/list/copy-and-delete-actions';
import { createListedWorkflow } from '@velmora/hooks/workflow/list/workflow-list';
import { importAsNew } from '@velmora/hooks/workflow/transfer/import-workflow';
import { useState } from 'react';
import { useWorkflowLeave } from '../contexts/leave-context';

export const NEW_WORKFLOW_LABEL = '新增工作流';

/**
 * The functions that create, copy, delete and open workflows. To show another workflow, they change the address, which
 * the app follows.
 */
export function useWorkflowActions() {
  const http = useHttpClient();
  const queryClient = useQueryClient();
  const askToConfirm = useAskToConfirm();
  const leave = useWorkflowLeave();
  const mayFollowLink = useMayLeave(false);
  const writer = useAddressWriter();

  // The initializer runs for the first render, so the functions keep their identity and the values
  // of that render. What can change later is read at call time, through `getState()` or
  // `shownPath()`.
  const [actions] = useState(() => {
    const goTo = (to: string) => writer.write(to, { replace: false });
    const goToWorkflow = (id: string) => goTo(workflowAddress(id));
    /** Returns whether the workflow was opened. */
    const askThenGo = async (to: string): Promise<boolean> => {
      // Either true or a promise of the answer. With true there is no wait, so the address changes
      // within the same call; a refusal leaves it as it was.
      const mayLeave = mayFollowLink(to);
      if (mayLeave !== true && !(await mayLeave)) return false;
      // oxlint-disable-next-line velmora/late-move -- the wait was for the person's own answer.
      goTo(to);
      return true;
    };

    const parts = { ...leave, http, queryClient, goToWorkflow };

    return {
      ...createCopyAndDeleteActions({ ...parts, askToConfirm, goToList: () => goTo(workflowAddress()) }),
      async openWorkflow(id: string): Promise<boolean> {
        const { openId, workflow, loading, open } = leave.editor.getState();
        // If 'a' is open but has neither a record nor a load under way, `openWorkflow('a')` goes
        // on to `open` and reads it again. If 'b' is open, it changes the address to 'a' instead.
        if (openId !== id || workflow || loading) return askThenGo(workflowAddress(id));
        // The workflow could not be read. The address already names it, so opening the address again would do nothing.
        await open(id);
        return true;
      },
      openCredentials: () => askThenGo(settingsPath('credentials')),

      importAsNewWorkflow: (graph: WorkflowGraph, name: string, closeDialog: () => void) =>
        importAsNew({ ...parts, closeDialog }, graph, name),

      /** Opens the new workflow at once, with the focus in its name. */
      async createWorkflow(): Promise<void> {
        // Asked before an id is taken, so a refusal leaves nothing behind.
        const mayMove = leave.askBeforeMove(workflowAddress());
        if (mayMove !== true && !(await mayMove)) return;

        const id = earlyIds.take();
        writeAhead();
        // The editor gets the record before the address names it, so the workflow is already open
        // when the app follows the address.
        leave.editor.getState().openNew(newWorkflowRecord(id, NEW_WORKFLOW_NAME));
        // oxlint-disable-next-line velmora/late-move -- the wait was for the person's own answer.
        goToWorkflow(id);
        // Not awaited, since the early id works until the site's own is known. If the person has
        // gone to another address by then, it is left alone. Replacing adds no step to the browser
        // history.
        void earlyIds.whenCreated(id).then((siteId) => {
          if (writer.shownPath() !== workflowAddress(id)) return;
          // oxlint-disable-next-line velmora/late-move -- the same workflow stays on the screen.
          writer.write(workflowAddress(siteId), { replace: true });
        });
        // The last name seen for this workflow, kept outside `create` so that the error branch can
        // still offer it after the workflow was closed.
        let name = NEW_WORKFLOW_NAME;
        // Reads the name when it runs, so a retry sends a name typed since the last attempt. If
        // another workflow is open by then, the last name seen is sent.
        const create = async () => {
          const { workflow } = leave.editor.getState();
          if (workflow?.id === id) name = workflow.name;
          return (await createListedWorkflow(http, queryClient, { name })).id;
        };
        // Each attempt clears the error of the one before and uses the same `id`, so a retry is
        // for the workflow already shown.
        const tryToCreate = async (): Promise<void> => {
          leave.editor.setState({ notCreated: null });
          try {
            await pageUnsavedWork.untilSaved(earlyIds.create(id, create));
          } catch (error) {
            const line = serverMessage(error, '新增工作流失敗，請再試一次。', MAKE_UNSURE);
            // While the workflow is open, the error is shown there with a way to try again.
            // Otherwise the typed name is offered back: 'Plan' is passed as it is, but the
            // unchanged default name becomes an empty text, since nobody typed it.
            if (leave.editor.getState().isOpen(id))
              leave.editor.setState({ notCreated: { line, tryAgain: () => void tryToCreate() } });
            else
              pageUnsavedWork.offerTypedText(
                name === NEW_WORKFLOW_NAME ? '' : name,
                lateRefusalOf(name, line),
              );
          }
        };
        await tryToCreate();
      },
    };
  });
  return actions;
}
