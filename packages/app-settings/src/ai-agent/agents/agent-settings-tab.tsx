/*
 * Shows the list of custom agents beside the form of the chosen one, and lets the person create
 * more. `AgentSettingsTab` supplies the navigation; `useAgentTab` reads the list, ties the row in
 * the path to its form through `useRowTab`, and returns the parts for `SettingsListPanel`. Saved
 * and created agents are put into the same stored list, so the list and the form draw on one
 * source.
 */
import { useQueryClient } from '@tanstack/react-query';
import { deleteCustomAgent } from '@velmora/core/ai-agent/settings/agents/agent-requests';
import { saveAgent } from '@velmora/core/ai-agent/settings/agents/save-agent';
import { NEW_AGENT_LABEL } from '@velmora/core/ai-agent/settings/agents/agent-words';
import type { CustomAgent } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import type { AiAgentNavigator } from '@velmora/core/ai-agent/settings/lists/list-navigator';
import { AGENT_LIST_LOAD_FAILED } from '@velmora/core/ai-agent/settings/lists/list-words';
import { readOf } from '@velmora/core/async/read';
import { markAgentDirectoryStale } from '@velmora/hooks/ai-agent/agent-directory/agent-directory-query';
import type { AgentTypes } from '@velmora/hooks/ai-agent/settings/agents/agent-draft-store';
import {
  dropAgent,
  lookAtCustomAgentsAgain,
  markCustomAgentsStale,
  putSavedAgent,
  reloadCustomAgents,
  useCustomAgents,
} from '@velmora/hooks/ai-agent/settings/agents/use-custom-agents';
import { openToWrite } from '@velmora/hooks/shared/open-to-write';
import { CreateRoundButton } from '@velmora/ui/button/create-round-button';
import { useState } from 'react';
import { SettingsListPanel, type SettingsListView } from '../settings-list-panel';
import { useRowTab, type RowList } from '../use-row-tab';
import { useSettingsListNavigation } from '../use-settings-list-navigation';
import { AgentList } from './agent-list';
import { AgentPanel } from './agent-panel';
import { CreateAgentDialog } from './create-agent-dialog';

/**
 * Tells the shared row logic how to save, delete and store an agent. It stands outside the
 * component, so it is the same object on each render.
 */
const AGENTS: RowList<AgentTypes, 'setting'> = {
  list: 'setting',
  requests: (http) => ({
    update: (id, payload, saved) => saveAgent(http, id, payload, saved),
    remove: (id) => deleteCustomAgent(http, id),
    nameOf: ({ name }) => name,
  }),
  put: putSavedAgent,
  drop: dropAgent,
  markStale: markCustomAgentsStale,
  reload: reloadCustomAgents,
  lookAgain: lookAtCustomAgentsAgain,
  // Any change may affect which agents the chat offers.
  afterWrite: markAgentDirectoryStale,
};

/** The AI Agent tab, with every agent that the person can open, in all projects and in none. */
export function AgentSettingsTab() {
  const navigation = useSettingsListNavigation('agent');
  return <SettingsListPanel view={useAgentTab(navigation.frame)} navigation={navigation} />;
}

function useAgentTab(frame: AiAgentNavigator): SettingsListView {
  const client = useQueryClient();
  // The list is read while this tab is showing, not while another one is.
  const query = useCustomAgents({ enabled: frame.page.tab === 'setting' });
  const { data: list, isFetching } = query;
  const agents = list?.data ?? [];
  // Until the list has arrived this is false, so the create button does not appear before the
  // permission is known.
  const canManage = list?.can_manage ?? false;
  const binding = useRowTab(frame, AGENTS, agents);
  const [isCreateOpen, setCreateOpen] = useState(false);
  const openCreate = () => setCreateOpen(true);

  // Takes the new agent into the stored list in either case, but opens it just when its own dialog
  // is still there. If the person cancelled and has begun another agent, the row appears and their
  // path and dialog stay as they are.
  function showCreated(row: CustomAgent, stillOpen: boolean): void {
    putSavedAgent(client, row);
    markAgentDirectoryStale(client);
    // From here on the view moves to the new agent. The selector passed along points at the
    // description, so keys pressed during the change go on there.
    if (!stillOpen) return;
    // Its name is already typed.
    openToWrite(() => {
      setCreateOpen(false);
      frame.openRow('setting', row.id);
    }, ':has(> #agent-description)');
  }

  return {
    list: (
      <AgentList
        agents={agents}
        projects={list?.projects ?? []}
        activeAgentId={frame.page.rowId}
        loading={isFetching && !list}
        read={readOf(query, () => AGENT_LIST_LOAD_FAILED)}
        onSelect={({ id }) => frame.pickRow('setting', id)}
      />
    ),
    createButton: canManage && (
      <CreateRoundButton label={NEW_AGENT_LABEL} data-test="create-agent" onClick={openCreate} />
    ),
    panel: (
      <AgentPanel
        binding={binding}
        canManage={canManage}
        onCreate={openCreate}
        onOpenMobileSidebar={frame.openMobileSidebar}
      />
    ),
    overlays: isCreateOpen && (
      <CreateAgentDialog onClose={() => setCreateOpen(false)} onCreated={showCreated} />
    ),
  };
}
