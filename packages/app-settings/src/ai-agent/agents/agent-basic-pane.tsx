/*
 * Arranges the basic fields of one agent in a column and gives them all the same store, errors and
 * read-only flag. The values on show come from the draft store; the saved row serves the template
 * card and decides whether the delete button appears. Scrolling to an error works through the ref
 * on the outer element. Deleting and taking over a synced row are left to the callbacks of the
 * form above.
 */
import { syncCustomAgentFromTemplate } from '@velmora/core/ai-agent/settings/agents/agent-requests';
import * as words from '@velmora/core/ai-agent/settings/agents/agent-words';
import type { CustomAgent } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import { AGENT_PANE_TABS } from '@velmora/core/ai-agent/settings/agents/agent-panes';
import { putAgentTemplateRating } from '@velmora/hooks/ai-agent/settings/agents/use-custom-agents';
import { sharedTemplatesKey } from '@velmora/hooks/ai-agent/settings/agents/use-shared-templates';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { FormPaneNote, FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { RowTemplateSource } from '../row-template-source';
import {
  AgentStarterPromptFields,
  AgentSwitchField,
  AgentTextField,
  TaskPointBudgetField,
  type AgentFieldProps,
} from './agent-basic-fields';
import { useScrollToFirstError, type ScrolledSets } from './agent-field-error';

/**
 * The inherited props are kept together as `form` and spread into each field, so a prop added to
 * `AgentFieldProps` reaches all of them.
 */
export interface AgentBasicPaneProps extends AgentFieldProps {
  /**
   * Its `can_delete` alone decides about the delete block. `readonly` has no part in that, so the
   * two permissions may differ.
   */
  agent: CustomAgent;
  /**
   * Belongs to the form, which outlives this pane. A set made here would be empty after each
   * change of tab, and errors already shown would be scrolled to again.
   */
  scrolledSets: ScrolledSets;
  /**
   * The form passes the panel's `askDelete`, so the button leads to the question first and not
   * straight to the deletion.
   */
  onDelete(): void;
  onTemplateSynced(row: CustomAgent): void;
}

/** The 基本 tab: the name and description of the agent, and its instructions. */
export function AgentBasicPane({
  agent,
  scrolledSets,
  onDelete,
  onTemplateSynced,
  ...form
}: AgentBasicPaneProps) {
  // The ref must be on an element around all the fields, because the hook searches inside it for
  // the first shown error. The order of the fields below therefore decides: with errors in both
  // the name and the instructions, the name's is scrolled into view.
  const pane = useScrollToFirstError(form.errors, scrolledSets);
  return (
    <div ref={pane} className="space-y-5">
      <RowTemplateSource
        row={agent}
        cardsKey={sharedTemplatesKey}
        question={words.AGENT_SYNC_QUESTION}
        sync={syncCustomAgentFromTemplate}
        putRating={putAgentTemplateRating}
        readonly={form.readonly}
        store={form.store}
        onSynced={onTemplateSynced}
      />
      <div className="space-y-1">
        <FormPaneTitle>{AGENT_PANE_TABS.basic.label}</FormPaneTitle>
        <FormPaneNote>{words.AGENT_BASIC_PANE_NOTE}</FormPaneNote>
      </div>
      <AgentTextField
        {...form}
        field="name"
        id="agent-name"
        label={words.AGENT_NAME_LABEL}
        maxLength={50}
        required
      />
      <AgentTextField
        {...form}
        field="description"
        id="agent-description"
        label={words.AGENT_DESCRIPTION_LABEL}
        maxLength={255}
      />
      <AgentTextField
        {...form}
        field="instructions"
        id="agent-instructions"
        label={words.AGENT_INSTRUCTIONS_LABEL}
        rows={14}
      />
      <AgentTextField
        {...form}
        field="responseStyle"
        id="agent-response-style"
        label={words.AGENT_RESPONSE_STYLE_LABEL}
        rows={6}
      />
      <AgentStarterPromptFields {...form} />
      <div className="grid grid-cols-1 gap-4 @xl:grid-cols-2">
        <AgentSwitchField
          {...form}
          field="allowsConversation"
          testId="agent-allows-conversation"
          title={words.CONVERSATION_SWITCH_LABEL}
          note={words.CONVERSATION_SWITCH_NOTE}
        />
        <AgentSwitchField
          {...form}
          field="allowsSpecialist"
          testId="agent-allows-specialist"
          title={words.SPECIALIST_SWITCH_LABEL}
          note={words.SPECIALIST_SWITCH_NOTE}
        />
        <AgentSwitchField
          {...form}
          field="allowsCoding"
          testId="agent-allows-coding"
          title={words.CODING_SWITCH_LABEL}
          note={words.CODING_SWITCH_NOTE}
        />
      </div>
      <TaskPointBudgetField {...form} />
      {agent.can_delete && (
        <div className="space-y-1.5 border-t border-line pt-5">
          <Button variant="danger-outline" data-test="agent-delete" onClick={() => onDelete()}>
            {words.DELETE_AGENT_BUTTON}
          </Button>
          <StatusText size="xs">{words.DELETE_AGENT_NOTE}</StatusText>
        </div>
      )}
    </div>
  );
}
