/*
 * Lets a person choose the tools of an agent and the accounts that they work with. The catalogue
 * is read here, while the workflow tools and the mail credentials are read by the parent and
 * passed in. The picker gets the catalogue with the workflow group joined to it, and the account
 * slots are built from the catalogue alone. The picks and the accounts are separate fields of the
 * draft, and each change writes only its own field.
 */
import type { CustomAgent } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import type { CredentialChoicesRead } from '@velmora/core/ai-agent/settings/tools/credential-slots';
import { isMailCard } from '@velmora/core/ai-agent/settings/tools/enabled-tool-cards';
import {
  accountGroupsOf,
  EMPTY_TOOL_CATALOGUE,
  TOOL_CATALOGUE_LOAD_FAILED,
  withWorkflowGroup,
} from '@velmora/core/ai-agent/settings/tools/tool-catalogue';
import {
  toolAccountOf,
  withToolAccount,
  type ToolReference,
} from '@velmora/core/ai-agent/settings/tools/tool-references';
import { TOOL_ACCOUNTS_TITLE } from '@velmora/core/ai-agent/settings/tools/tool-words';
import { readOf } from '@velmora/core/async/read';
import {
  useAgentDraft,
  type AgentDraftStore,
} from '@velmora/hooks/ai-agent/settings/agents/agent-draft-store';
import {
  useAgentToolCatalogue,
  type AgentWorkflowTools,
} from '@velmora/hooks/ai-agent/settings/agents/use-agent-choices';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { MailCardFoot } from './mail-credential-slot';
import { ToolAccountSlot } from './tool-account-slot';
import { ToolPicker } from './tool-picker';

export interface AgentToolPaneProps {
  agent: Pick<CustomAgent, 'id'>;
  readonly: boolean;
  store: AgentDraftStore;
  /**
   * Has its own read, which goes to the picker separately, so the state of the workflow tools is
   * not mixed with that of the catalogue.
   */
  workflowTools: AgentWorkflowTools;
  mail: CredentialChoicesRead;
}

/** The 工具 tab: the tools that the agent may use, and the accounts that they use. */
export function AgentToolPane({ agent, readonly, store, workflowTools, mail }: AgentToolPaneProps) {
  const read = readOf(useAgentToolCatalogue(agent.id), () => TOOL_CATALOGUE_LOAD_FAILED);
  // While the catalogue is loading, an empty one takes its place, so the picker can already be
  // drawn. The reading flag tells the picker that this emptiness is not the answer.
  const catalogue = read.state === 'loaded' ? read.value : EMPTY_TOOL_CATALOGUE;
  const tools = useAgentDraft(store, (draft) => draft.tools);
  const accounts = useAgentDraft(store, (draft) => draft.toolAccounts);
  // Shared by the picker and the foot of the mail card, so both change the same list in the draft.
  const writeTools = (next: readonly ToolReference[]) => store.getState().edit({ tools: next });
  // Taken from the groups before the workflow group is joined, so that group gets no account slot
  // here.
  const accountGroups = accountGroupsOf(catalogue.groups);

  // This return has to stay below the hooks above, because React needs the same hooks in the same
  // order on each render. A failed catalogue replaces the whole pane, including the account slots.
  if (read.state === 'failed') return <ReadFailed read={read} data-test="tool-picker-error" />;
  // The catalogue is copied with new groups and not changed in place, since its value belongs to
  // the read. For a card that is not a mail card renderEnabledFoot gives false, which React draws
  // as nothing.
  return (
    <div className="space-y-6">
      {accountGroups.length > 0 && (
        <section data-test="tool-accounts" className="space-y-3">
          <FormPaneTitle>{TOOL_ACCOUNTS_TITLE}</FormPaneTitle>
          <div className="grid grid-cols-1 gap-4 @md:grid-cols-2">
            {accountGroups.map(({ type, label, account_kind }) => (
              <ToolAccountSlot
                key={type}
                agentId={agent.id}
                type={type}
                label={label}
                kind={account_kind}
                value={toolAccountOf(accounts, type)}
                disabled={readonly}
                onChange={(id) =>
                  store.getState().edit({ toolAccounts: withToolAccount(accounts, type, id) })
                }
              />
            ))}
          </div>
        </section>
      )}
      <ToolPicker
        tools={tools}
        onToolsChange={writeTools}
        catalogue={{ ...catalogue, groups: withWorkflowGroup(catalogue.groups, workflowTools.group) }}
        notGranted={workflowTools.notGranted}
        workflowTools={workflowTools.read}
        reading={read.state === 'reading'}
        readonly={readonly}
        renderEnabledFoot={(card) =>
          isMailCard(card) && (
            <MailCardFoot
              card={card}
              tools={tools}
              onToolsChange={writeTools}
              mail={mail}
              readonly={readonly}
            />
          )
        }
      />
    </div>
  );
}
