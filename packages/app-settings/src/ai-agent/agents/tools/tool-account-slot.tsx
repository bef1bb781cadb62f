/*
 * Renders one account picker for a tool type, with an optional status line and a link to the
 * credentials settings. The hook reads the credentials for this agent and type, and
 * `toolAccountSlotOf` turns that read, the chosen id and the kind into what is shown. The choice
 * itself is held by the parent.
 */
import { useAskThenGo } from '@velmora/app-shared/address/use-ask-then-go';
import { toolAccountSlotOf } from '@velmora/core/ai-agent/settings/tools/credential-slots';
import {
  GO_TO_CREDENTIALS,
  TOOL_ACCOUNT_PLACEHOLDER,
} from '@velmora/core/ai-agent/settings/tools/tool-words';
import { settingsPath } from '@velmora/core/settings/settings-tabs';
import { useAgentAccountCredentials } from '@velmora/hooks/ai-agent/settings/agents/use-agent-choices';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { StatusText } from '@velmora/ui/form/status-text';

export interface ToolAccountSlotProps {
  agentId: string;
  /**
   * Selects which credentials are read, and is part of the test ids, so that several slots on one
   * page can be told apart.
   */
  type: string;
  label: string;
  /**
   * Only passed on to `toolAccountSlotOf`.
   */
  kind: string;
  /** The id of the chosen credential, or an empty text. */
  value: string;
  /**
   * Locks the picker. The link to the credentials still works.
   */
  disabled: boolean;
  /**
   * A cleared picker gives an empty text: a null id becomes '', and any other id becomes its text.
   */
  onChange: (id: string) => void;
}

/** Chooses the account that all tools of a type use. */
export function ToolAccountSlot({
  agentId,
  type,
  label,
  kind,
  value,
  disabled,
  onChange,
}: ToolAccountSlotProps) {
  const read = useAgentAccountCredentials(agentId, type);
  // The three results are independent: a line or the link can be shown without a picker.
  const { picker, line, linksToCredentials } = toolAccountSlotOf(value, kind, read);
  // Leaving goes through this and not through a plain link, so that the user can be asked before
  // the address changes.
  const askThenGo = useAskThenGo();

  return (
    <Label label={label} data-test={`tool-account-slot-${type}`}>
      {picker && (
        <SelectGroup
          {...picker}
          aria-label={label}
          placeholder={TOOL_ACCOUNT_PLACEHOLDER}
          clearable
          disabled={disabled}
          data-test={`tool-account-picker-${type}`}
          onChange={(id) => onChange(String(id ?? ''))}
        />
      )}
      {line && (
        <StatusText tone={line.tone} size="xs" data-test={`tool-account-line-${type}`}>
          {line.words}
        </StatusText>
      )}
      {linksToCredentials && (
        <Button
          variant="link"
          data-test={`tool-account-credentials-link-${type}`}
          onClick={() => void askThenGo(settingsPath('credentials'))}
          className="self-start py-0"
        >
          {GO_TO_CREDENTIALS}
        </Button>
      )}
    </Label>
  );
}
