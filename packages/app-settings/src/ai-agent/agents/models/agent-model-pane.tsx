/*
 * Shows the models that an agent may use, grouped by provider, together with the key for each
 * provider that has one. The models, their choices and the picked keys come from the draft store,
 * while the keys on offer are read by the parent and passed in. The sections are built from the
 * model choices alone, so models can be ticked while the keys are still loading or could not be
 * loaded. Each section reports a new value, and the callbacks here write it to the draft.
 */
import type { AgentFieldErrors } from '@velmora/core/ai-agent/settings/agents/agent-field-errors';
import { AGENT_PANE_TABS } from '@velmora/core/ai-agent/settings/agents/agent-panes';
import { AGENT_MODEL_PANE_NOTE } from '@velmora/core/ai-agent/settings/agents/agent-words';
import {
  keySelectOf,
  MODEL_KEY_NOTE,
  MODEL_KEYS_LOAD_FAILED,
  withKeyPicked,
  type KeyReadState,
} from '@velmora/core/ai-agent/settings/models/key-select';
import {
  AI_MODEL_KEY_ROWS,
  ALLOWED_MODELS_NOTE,
  modelLabSections,
} from '@velmora/core/ai-agent/settings/models/model-picks';
import { NO_CREDENTIAL_GRANTED } from '@velmora/core/ai-agent/settings/tools/credential-slots';
import { readOf, loadedRead } from '@velmora/core/async/read';
import {
  useAgentDraft,
  type AgentDraftStore,
} from '@velmora/hooks/ai-agent/settings/agents/agent-draft-store';
import {
  agentReadFailureOf,
  type AgentKeyChoicesRead,
} from '@velmora/hooks/ai-agent/settings/agents/use-agent-choices';
import { StatusText } from '@velmora/ui/form/status-text';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { ReadLine } from '@velmora/ui/status/read-line';
import { FormPaneNote, FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { AgentFieldError, useScrollToFirstError, type ScrolledSets } from '../agent-field-error';
import { ModelSection } from './model-section';

export interface AgentModelPaneProps {
  readonly: boolean;
  store: AgentDraftStore;
  keyChoices: AgentKeyChoicesRead;
  errors: AgentFieldErrors;
  scrolledSets: ScrolledSets;
}

/** The 模型 tab: one section for each provider, so that a key is shown with the models for which it pays. */
export function AgentModelPane({ readonly, store, keyChoices, errors, scrolledSets }: AgentModelPaneProps) {
  // One flat list for all providers. Each section gets it whole and must return it whole.
  const models = useAgentDraft(store, (draft) => draft.models);
  const modelChoices = useAgentDraft(store, (draft) => draft.modelChoices);
  const keyPicks = useAgentDraft(store, (draft) => draft.keyPicks);
  // The ref has to be on the root element of the pane, so that the fields with an error are inside
  // it.
  const pane = useScrollToFirstError(errors, scrolledSets);

  const { data: keys, isPending, error } = keyChoices;
  // An error can exist while keys still has an earlier answer. It counts as a failure only without
  // keys, so a failed reload does not take away selects that already work.
  const read: KeyReadState = {
    loading: isPending,
    failure: error && !keys ? agentReadFailureOf(error) : null,
  };
  // Undefined until the keys are known, which hides the line about missing credentials. An empty
  // array is truthy, so that line is drawn only after an answer without any key. A kind of key
  // that the answer leaves out counts as empty.
  const offered = keys && AI_MODEL_KEY_ROWS.flatMap(({ choices }) => keys[choices] ?? []);

  // Only a failure of the kind 'failed' gets an error line with ReadFailed. Another kind gets no
  // such line, and reaches the selects through read.
  return (
    <div ref={pane} data-test="agent-model-pane" className="space-y-4">
      <div className="space-y-1">
        <FormPaneTitle>{AGENT_PANE_TABS.model.label}</FormPaneTitle>
        <FormPaneNote>{AGENT_MODEL_PANE_NOTE}</FormPaneNote>
      </div>
      <div className="space-y-1">
        <StatusText size="xs">{MODEL_KEY_NOTE}</StatusText>
        <StatusText size="xs">{ALLOWED_MODELS_NOTE}</StatusText>
        {offered && (
          <ReadLine
            read={loadedRead(offered)}
            none={NO_CREDENTIAL_GRANTED}
            size="xs"
            data-test="model-key-none"
          />
        )}
        {read.failure === 'failed' && (
          <ReadFailed
            read={readOf(keyChoices, () => MODEL_KEYS_LOAD_FAILED)}
            size="xs"
            data-test="model-key-picker-error"
          />
        )}
      </div>
      {modelLabSections(modelChoices).map((section) => {
        // A section without a key row gets no select, and its models are listed all the same.
        const { keyRow } = section;
        return (
          <ModelSection
            key={section.lab}
            section={section}
            keySelect={keyRow && keySelectOf(keyRow, keys, keyPicks, read)}
            models={models}
            readonly={readonly}
            errors={errors}
            onKeyPick={(value) => {
              // Only the column of this provider is changed, starting from the picks of the
              // current render. The other providers keep their keys.
              if (keyRow) store.getState().edit({ keyPicks: withKeyPicked(keyPicks, keyRow.column, value) });
            }}
            onModelsChange={(next) => store.getState().edit({ models: next })}
          />
        );
      })}
      <AgentFieldError field="models" errors={errors} />
    </div>
  );
}
