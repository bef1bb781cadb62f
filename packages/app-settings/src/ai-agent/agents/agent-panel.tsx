/*
 * Fills the shared row panel for one agent and offers saving, history and copying above its form.
 * State that the actions and the form share, such as the unsaved flag and the running saves, lives
 * in the panel store of the binding. A copy goes through the panel's `attempt` and is then
 * reported as a saved row, which is opened in one of two ways, depending on whether the person is
 * still waiting for it.
 */
import { duplicateCustomAgent } from '@velmora/core/ai-agent/settings/agents/agent-requests';
import {
  AGENT_COPIED,
  AGENT_COPY_FAILED,
  AGENT_DELETED_TITLE,
  agentDeletedNote,
  agentEmptyPanelWords,
  COPY_AGENT_LABEL,
  COPYING_AGENT_LABEL,
  DELETE_AGENT_TITLE,
  deleteAgentQuestion,
  NEW_AGENT_LABEL,
} from '@velmora/core/ai-agent/settings/agents/agent-words';
import type { CustomAgent } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import { subjectRow } from '@velmora/core/ai-agent/settings/lists/row-subject';
import { settingsRowPath } from '@velmora/core/settings/row-form-tabs';
import { atPress } from '@velmora/core/web/press/at-press';
import { stopWritingAheadIfNotTaken, writeAhead } from '@velmora/core/web/write-ahead';
import type { AgentBinding } from '@velmora/hooks/ai-agent/settings/agents/agent-draft-store';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { openToWrite } from '@velmora/hooks/shared/open-to-write';
import { Button } from '@velmora/ui/button/button';
import { UnsavedMark } from '@velmora/ui/status/unsaved-mark';
import { useStore } from 'zustand';
import { SaveButton } from '@velmora/app-shared/question/save-button';
import { RowPanel } from '../row-panel';
import { AgentForm } from './agent-form';
import { AgentHistory } from './agent-history';

export interface AgentPanelProps {
  binding: AgentBinding;
  /** Whether the person may create agents. */
  canManage: boolean;
  onCreate(): void;
  onOpenMobileSidebar(): void;
}

export function AgentPanel({ binding, canManage, onCreate, onOpenMobileSidebar }: AgentPanelProps) {
  // Without a row, the title falls back to "Agent" and neither the actions nor the form are
  // rendered.
  const agent = subjectRow(binding.subject);

  return (
    <RowPanel
      binding={binding}
      title={agent?.name ?? 'Agent'}
      actions={agent && <AgentActions key={agent.id} agent={agent} binding={binding} />}
      emptyWords={agentEmptyPanelWords(canManage)}
      create={canManage ? { label: NEW_AGENT_LABEL, onClick: onCreate, testId: 'agent-empty-create' } : null}
      deleteQuestion={{ title: DELETE_AGENT_TITLE, message: deleteAgentQuestion(agent?.name ?? '') }}
      deletedNote={{
        title: AGENT_DELETED_TITLE,
        // The count comes from the answer to the deletion, not from the row shown before it.
        messageOf: (answer) => agentDeletedNote(answer.bound_conversations),
        testId: 'agent-deleted-note',
      }}
      onOpenMobileSidebar={onOpenMobileSidebar}
    >
      {agent && <AgentForm agent={agent} binding={binding} />}
    </RowPanel>
  );
}

function AgentActions({ agent, binding }: { agent: CustomAgent; binding: AgentBinding }) {
  const { panel, reports } = binding;
  const http = useHttpClient();
  const dirty = useStore(panel, (state) => state.dirty);
  // Saves are listed by agent id, so a save still running for another agent does not mark this
  // button as busy.
  const saving = useStore(panel, (state) => state.savesInFlight.includes(agent.id));
  // One flag for the whole panel: while a copy runs, the button is disabled for whichever agent is
  // shown.
  const copying = useStore(panel, (state) => state.copying);
  const { attempt } = panel.getState();

  async function duplicate(): Promise<void> {
    // Taken before the first await, because it stands for the moment of the press; what the person
    // does during the request is judged against it.
    const press = atPress();
    panel.setState({ copying: true });
    // Called in the same turn as the click. Its counterpart after the attempt ends it if nothing
    // has taken it over, as when the copy fails.
    writeAhead();
    await attempt(AGENT_COPY_FAILED, reports, async () => {
      const copy = await duplicateCustomAgent(http, agent.id);
      const open = () => reports.saved(copy, press);
      // Someone who is still waiting gets the copy opened for writing, with the list panel as the
      // place given. The return keeps the second way below from running as well.
      if (press.isStillWaiting()) return openToWrite(open, '[data-test="settings-list-panel"]');
      open();
      // The first callback is empty because the waiting case has already returned above. What
      // counts here is the second argument: a title and the path to the copy.
      press.ifStillWaiting(() => {}, { title: AGENT_COPIED, to: settingsRowPath('agent', copy.id) });
    });
    stopWritingAheadIfNotTaken();
    panel.setState({ copying: false });
  }

  // The save button stands outside the form and submits it through the `form` attribute, so it
  // depends on the form having the id `agent-form`.
  return (
    <div className="flex shrink-0 items-center gap-1">
      {dirty && <UnsavedMark data-test="agent-unsaved" className="mr-1" />}
      {agent.can_edit && (
        <SaveButton type="submit" form="agent-form" size="toolbar" saving={saving} data-test="agent-save" />
      )}
      <AgentHistory agent={agent} binding={binding} />
      <Button
        variant="quiet"
        size="toolbar"
        disabled={copying}
        data-test="agent-duplicate"
        onClick={() => void duplicate()}
      >
        {copying ? COPYING_AGENT_LABEL : COPY_AGENT_LABEL}
      </Button>
    </div>
  );
}
