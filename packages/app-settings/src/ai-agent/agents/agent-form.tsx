/*
 * Joins the draft of one agent to the shared row form and its tabs. `useRowForm` connects the
 * draft store with the panel's binding and gives back the read-only flag and the tab to show. The
 * panes all edit that one store, while the choices they offer are requested here, above them. When
 * a save is refused, the field errors in the store determine which tab is opened.
 */
import { agentPaneOfErrors } from '@velmora/core/ai-agent/settings/agents/agent-field-errors';
import {
  AGENT_PANE_TABS,
  agentPaneCount,
  type AgentPane,
} from '@velmora/core/ai-agent/settings/agents/agent-panes';
import {
  AGENT_GRANT_LIST_EMPTY,
  TEMPLATE_SWITCH_NOTE,
} from '@velmora/core/ai-agent/settings/agents/agent-words';
import type { CustomAgent } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import { railTabsOf } from '@velmora/core/ai-agent/settings/lists/rail-tabs';
import {
  createAgentDraftStore,
  useAgentDraft,
  type AgentBinding,
} from '@velmora/hooks/ai-agent/settings/agents/agent-draft-store';
import {
  useAgentMailCredentials,
  useAgentModelKeyChoices,
  useAgentWorkflowTools,
  useAgentChoices,
} from '@velmora/hooks/ai-agent/settings/agents/use-agent-choices';
import { useRowForm } from '@velmora/hooks/ai-agent/settings/forms/use-row-form';
import { useState, type ReactNode } from 'react';
import { useStore } from 'zustand';
import { RowForm } from '../row-form';
import { RowTemplateSwitch } from '../row-template-switch';
import { AgentBasicPane } from './agent-basic-pane';
import type { ScrolledSets } from './agent-field-error';
import { AgentKnowledgePane } from './knowledge/agent-knowledge-pane';
import { AgentModelPane } from './models/agent-model-pane';
import { AgentSkillPane } from './skills/agent-skill-pane';
import { AgentToolPane } from './tools/agent-tool-pane';

/** The form of one agent. It keeps what must survive a change of the tab: the drafts and the read data. */
export function AgentForm({ agent, binding }: { agent: CustomAgent; binding: AgentBinding }) {
  // The initializer runs once per mount, so a new `agent` object does not rebuild the store and
  // typed text is kept. A fresh store needs a fresh mount.
  const [store] = useState(() => createAgentDraftStore(agent));
  // Error sets are told apart by identity, and being weak, this set does not keep the ones that
  // later saves have replaced in memory.
  const [scrolledSets] = useState<ScrolledSets>(() => new WeakSet());
  const form = useRowForm(binding, store, {
    prepareSave: store.getState().prepareSave,
    // A function, so that the errors are read at the moment of the refusal; `errors` from the last
    // render could still be the set before it.
    paneOfRefusal: () => agentPaneOfErrors(store.getState().fieldErrors),
  });
  const errors = useStore(store, (state) => state.fieldErrors);
  const errorAbovePanes = useStore(store, (state) => state.errorAbovePanes);
  // Lengths are selected instead of the lists, so sorting the pages or changing a tool's options
  // does not render the whole form. Only adding or removing an entry does.
  const counts = {
    tools: useAgentDraft(store, ({ tools }) => tools.length),
    skills: useAgentDraft(store, ({ skills }) => skills.length),
    knowledge: useAgentDraft(store, ({ knowledge }) => knowledge.length),
  };
  useAgentChoices(agent);
  const keyChoices = useAgentModelKeyChoices(agent.id);
  const workflowTools = useAgentWorkflowTools(agent.id);
  const mail = useAgentMailCredentials(agent.id);

  const { readonly, shownPane } = form;
  // `restoring` takes the reports first and returns the function for the row, which is why it is
  // called twice below.
  const { askDelete, restoring } = binding.panel.getState();
  // The type demands a pane for each tab but 'permission', so a new tab does not compile until it
  // has one. All these elements are created on each render, but only the one placed in the form is
  // mounted. For 'permission' that child is `false`, and none of them is.
  const panes: Record<Exclude<AgentPane, 'permission'>, ReactNode> = {
    basic: (
      <AgentBasicPane
        agent={agent}
        readonly={readonly}
        store={store}
        errors={errors}
        scrolledSets={scrolledSets}
        onDelete={askDelete}
        onTemplateSynced={(row) => restoring(binding.reports)(row)}
      />
    ),
    model: (
      <AgentModelPane
        readonly={readonly}
        store={store}
        keyChoices={keyChoices}
        errors={errors}
        scrolledSets={scrolledSets}
      />
    ),
    tool: (
      <AgentToolPane
        agent={agent}
        readonly={readonly}
        store={store}
        workflowTools={workflowTools}
        mail={mail}
      />
    ),
    skill: <AgentSkillPane agent={agent} readonly={readonly} store={store} />,
    knowledge: <AgentKnowledgePane agent={agent} readonly={readonly} store={store} />,
  };

  return (
    <RowForm
      form={form}
      testPrefix="agent"
      railLabel="Agent 設定分頁"
      tabs={railTabsOf(form.panes, AGENT_PANE_TABS, (pane) => agentPaneCount(pane, counts))}
      error={errorAbovePanes}
      emptyNote={AGENT_GRANT_LIST_EMPTY}
      underPermissions={
        <RowTemplateSwitch
          store={store}
          note={TEMPLATE_SWITCH_NOTE}
          numbers={agent.template_numbers}
          testId="agent-shared-as-template"
        />
      }
    >
      {shownPane !== 'permission' && panes[shownPane]}
    </RowForm>
  );
}
