/*
 * Connects the share switch to the agent's draft. A change is written to the draft store and comes
 * back through the selectors.
 */
import { TemplateShareSwitch } from '@velmora/app-shared/template/template-share-switch';
import { TEMPLATE_SWITCH_NOTE } from '@velmora/core/ai-agent/settings/agents/agent-words';
import type { TemplateNumbers } from '@velmora/core/template/template-records';
import {
  useAgentDraft,
  type AgentDraftStore,
} from '@velmora/hooks/ai-agent/settings/agents/agent-draft-store';

/** 作為範本分享, under the Grant List. */
export function AgentTemplateSwitch({
  store,
  numbers,
}: {
  store: AgentDraftStore;
  numbers: TemplateNumbers | null;
}) {
  // Each selector picks one value, so that edits to other fields of the draft do not render the
  // switch.
  const on = useAgentDraft(store, (draft) => draft.sharedAsTemplate);
  const mayChange = useAgentDraft(store, (draft) => draft.mayShare);
  return (
    <div className="pt-2">
      <TemplateShareSwitch
        view={{
          on,
          mayChange,
          note: TEMPLATE_SWITCH_NOTE,
          refusal: null,
          numbers,
          // Edits the draft only; no request is sent from here.
          onChange: (sharedAsTemplate) => store.getState().edit({ sharedAsTemplate }),
          testId: 'agent-shared-as-template',
        }}
      />
    </div>
  );
}
