/*
 * Builds the list, the create button and the main area of the scheduled work tab from the address
 * and two stores. The address decides which work is open. Layout effects then put that work, or a
 * new form, into the form store, and the form is shown only while the store and the address agree.
 * Presses that lead elsewhere first ask about unsaved changes. Saving and deleting wait for the
 * site and then change the address only if the person is still where the action began.
 */
import { useEffect, useLayoutEffect } from 'react';
import { useNavigate } from 'react-router';

import { useAddressWriter } from '@velmora/app-shared/address/use-address-writer';
import { useWorkspaceConnectivity } from '@velmora/app-shared/layout/use-workspace-connectivity';
import {
  type AiAgentAppTab,
  aiAgentPath,
  NEW_ROW_WORD,
  newScheduledWorkPath,
} from '@velmora/core/ai-agent/ai-agent-address';
import type { OwnedScheduledWorkRow } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-endpoints';
import {
  canChangeWholeWork,
  scheduledWorkFormOf,
} from '@velmora/core/ai-agent/scheduled-work/scheduled-work-form';
import { NEW_SCHEDULED_WORK } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-words';
import { changedTexts } from '@velmora/core/form/changed-texts';
import { workflowAddress } from '@velmora/core/workflow/workflow-address';
import {
  useOwnScheduledWorkStore,
  useOwnScheduledWorkView,
  useScheduledWorkFormStore,
  useScheduledWorkFormView,
} from '@velmora/hooks/ai-agent/scheduled-work/use-scheduled-work-stores';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { CHAT, openToWrite } from '@velmora/hooks/shared/open-to-write';
import { useTabComesBack } from '@velmora/shell/frame/use-tab-comes-back';
import { CreateRoundButton } from '@velmora/ui/button/create-round-button';

import type { AiAgentFrameHandle, AiAgentTabView } from '../frame/ai-agent-tab';
import { ConversationField } from './conversation-field';
import { ScheduledWorkDetail } from './scheduled-work-detail';
import { ScheduledWorkForm } from './scheduled-work-form';
import { ScheduledWorkList } from './scheduled-work-list';
import { ScheduledWorkMain } from './scheduled-work-main';
import { useScheduledWorkLeave } from './use-scheduled-work-leave';

const TAB = 'scheduled-work';
/**
 * Given to openToWrite for moves within this tab. Moves to another tab use CHAT instead.
 */
const FORM = '[data-test="scheduled-work-form"]';

/** The 排程工作 tab. Only this hook changes the address, and its screens only report presses. */
export function useScheduledWorkTab(frame: AiAgentFrameHandle): AiAgentTabView {
  const listStore = useOwnScheduledWorkStore(useWorkspaceConnectivity().connectivity);
  const formStore = useScheduledWorkFormStore(listStore);
  const list = useOwnScheduledWorkView(listStore);
  const formView = useScheduledWorkFormView(formStore);
  const navigate = useNavigate();
  const isStillAt = useIsStillAt();

  const isNew = frame.page.tab === TAB && frame.page.isNew;
  // An id that is not in the list, because the list is not read yet or the work is gone, gives
  // null. Then neither detail nor form is shown.
  const openRow = list.rows.find((row) => row.workflow_id === frame.page.rowId) ?? null;
  const { blockedBy } = list;

  useEffect(() => void listStore.getState().load(), [listStore]);
  // The next run of a work may have passed meanwhile.
  useTabComesBack(() => listStore.getState().load(), true);
  // A layout effect fills the store before the browser paints, so the render in which the store
  // still holds another work is not seen. It runs again whenever a read brings a new object for
  // the open row.
  useLayoutEffect(() => {
    if (openRow) formStore.getState().open(openRow);
  }, [formStore, openRow]);
  // This runs again when the connection is back, because a new form that was opened offline has no conversations.
  useLayoutEffect(() => {
    if (isNew) void formStore.getState().startNew();
  }, [formStore, isNew, blockedBy]);

  // Right after a move the store still holds the previous form. Comparing the ids hides it, so the
  // text of one work does not appear under the heading of another.
  const formShowsThisWork = isNew
    ? formView.formIsNew
    : openRow !== null && formView.formRow?.workflow_id === openRow.workflow_id;
  const form = formShowsThisWork ? formView.form : null;
  const changed = form !== null && formView.formChanged;
  const shownPath = isNew ? newScheduledWorkPath() : openRow && aiAgentPath(TAB, openRow.workflow_id);
  const { afterAsking, mayLeave } = useScheduledWorkLeave();

  // List rows, the create button and the conversation link all come through here. The target
  // address is needed before the move, because the question depends on where the person is going.
  function open(tab: AiAgentAppTab, rowId: string): void {
    const move = () => {
      frame.go(tab, rowId);
      frame.closeMobileSidebar();
    };
    afterAsking(aiAgentPath(tab, rowId), () => openToWrite(move, tab === TAB ? FORM : CHAT));
  }

  async function save(): Promise<void> {
    const madeId = await formStore.getState().save();
    // A null id leaves the address as it is. Otherwise the store must still hold the created work
    // and the address must still be /new, since the person may have moved on during the wait.
    // Replacing the entry keeps Back from returning to a form that was already sent.
    const isStillSameForm = madeId !== null && formStore.getState().row?.workflow_id === madeId;
    // oxlint-disable-next-line velmora/late-move -- the form stays, under its work's own address.
    if (isStillSameForm && isStillAt(newScheduledWorkPath())) frame.go(TAB, madeId, { replace: true });
  }

  async function remove(workflowId: string): Promise<void> {
    const isDeleted = await listStore.getState().remove(workflowId);
    // oxlint-disable-next-line velmora/late-move -- the work that was on the screen is deleted.
    if (isDeleted && isStillAt(aiAgentPath(TAB, workflowId))) frame.go(TAB, null);
  }

  const { set, pickConversation } = formStore.getState();

  // Reads both stores when it is called and not the values of a render, because the row may have
  // left the list by then. A work that was deleted here gives an empty text. Otherwise only
  // changed fields count: with the same name and a new request, the result is the request alone. A
  // new form has no row to compare with.
  function typedWords(): string {
    const { form: typed, row } = formStore.getState();
    if (!typed || (row && row.workflow_id === listStore.getState().deletedId)) return '';
    const { name, request } = typed;
    return changedTexts({ name, request }, row && scheduledWorkFormOf(row));
  }

  // A new work keeps the same form element when it is saved, so that typed text, focus and caret are not lost.
  const formOf = (row: OwnedScheduledWorkRow | null) =>
    form && (
      <div className={row ? 'border-t border-line pt-6' : undefined}>
        <ScheduledWorkForm
          key={formView.opening}
          form={form}
          changed={changed}
          path={shownPath}
          typedWords={typedWords}
          saving={formView.saving}
          refusal={formView.refusal}
          saved={formView.saved}
          blockedBy={blockedBy}
          onSet={set}
          onSave={() => void save()}
          wholeWork={row === null || canChangeWholeWork(row)}
          saveLabel={row ? undefined : NEW_SCHEDULED_WORK}
          leadingField={
            !row && (
              <ConversationField
                conversations={formView.conversations}
                conversationId={formView.conversationId}
                onPickConversation={pickConversation}
              />
            )
          }
        />
      </div>
    );

  // The key is the id of the work, so opening another work starts a new detail. A failure is
  // passed on only if it belongs to this id, and a failed delete goes before a failed switch.
  const detailOf = (row: OwnedScheduledWorkRow) => {
    const id = row.workflow_id;
    return (
      <ScheduledWorkDetail
        key={id}
        row={row}
        failure={list.failedWorkflowId === id ? (list.deleteFailure ?? list.switchFailure) : null}
        blockedBy={blockedBy}
        onSwitch={(on) => void listStore.getState().switchActive(id, on)}
        onOpenConversation={() => open('conversation', row.conversation_id)}
        onOpenWorkflow={() => afterAsking(workflowAddress(id), () => void navigate(workflowAddress(id)))}
        onDelete={() => void remove(id)}
      />
    );
  };

  // In main, the form comes second in the same element for a new and for an existing work, after
  // the heading or the detail. That place and its unchanged key let React keep the form when a
  // create gives it a row. mayLeave is returned too, so that moves made outside this hook can ask
  // the same question.
  return {
    list: (
      <ScheduledWorkList
        rows={list.rows}
        loaded={list.loaded}
        loadFailed={list.loadFailed}
        needsConnection={list.needsConnection}
        onRetry={() => void listStore.getState().load()}
        openId={openRow?.workflow_id ?? null}
        onOpen={(workflowId) => open(TAB, workflowId)}
      />
    ),
    createButton: (
      <CreateRoundButton
        label={NEW_SCHEDULED_WORK}
        blockedBy={blockedBy}
        onClick={() => open(TAB, NEW_ROW_WORD)}
      />
    ),
    main: (
      <ScheduledWorkMain onOpenMobileSidebar={frame.openMobileSidebar}>
        {(isNew || openRow) && (
          <div
            data-test={isNew ? 'new-scheduled-work' : 'scheduled-work-detail'}
            className="flex flex-col gap-6"
          >
            {openRow ? detailOf(openRow) : <h3 className="text-xl font-semibold">{NEW_SCHEDULED_WORK}</h3>}
            {formOf(openRow)}
          </div>
        )}
      </ScheduledWorkMain>
    ),
    mayLeave,
  };
}

/** A response may arrive after the person has opened something else, and must not change the address then. */
function useIsStillAt(): (path: string) => boolean {
  // Both checks are needed: the tab may have been left altogether, or it may still be open at
  // another address.
  const writer = useAddressWriter();
  const onPage = useIsMounted();
  return (path) => onPage() && writer.shownPath() === path;
}
