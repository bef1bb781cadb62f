/*
 * Lets the user choose the mailbox for a tool that sends mail, in the footer of its card. The
 * chosen id is read from the card's tool, and a change is written into the full list of tools,
 * which goes back to the parent. `mailboxSlotOf` decides from the id and the state of the read
 * whether there is a picker and which lines are shown.
 */
import {
  mailboxSlotOf,
  type CredentialChoicesRead,
  type MailboxLine,
} from '@velmora/core/ai-agent/settings/tools/credential-slots';
import type { EnabledToolCard } from '@velmora/core/ai-agent/settings/tools/enabled-tool-cards';
import {
  mailboxOf,
  withMailbox,
  type ToolReference,
} from '@velmora/core/ai-agent/settings/tools/tool-references';
import { MAILBOX_LABEL, MAILBOX_PLACEHOLDER } from '@velmora/core/ai-agent/settings/tools/tool-words';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { StatusText, type StatusTextProps } from '@velmora/ui/form/status-text';

/**
 * The record must name each kind of line, so a new kind does not compile until it has a tone.
 */
const LINE_TONES: Record<MailboxLine['kind'], StatusTextProps['tone']> = {
  loading: 'muted',
  refused: 'muted',
  failed: 'error',
  dangling: 'warning',
  unpicked: 'warning',
  none: 'muted',
};

export interface MailCardFootProps {
  /** The tool that sends mail. */
  card: EnabledToolCard;
  /**
   * The whole list and not just this tool, because `onToolsChange` replaces the list.
   */
  tools: readonly ToolReference[];
  onToolsChange: (next: readonly ToolReference[]) => void;
  mail: CredentialChoicesRead;
  readonly: boolean;
}

/**
 * The value comes from `card.tool`, but the change is applied to `tools` by `card.key`, so both
 * must belong to the same state of the agent.
 */
export function MailCardFoot({ card, tools, onToolsChange, mail, readonly }: MailCardFootProps) {
  return (
    <MailCredentialSlot
      value={mailboxOf(card.tool)}
      read={mail}
      disabled={readonly}
      onChange={(id) => onToolsChange(withMailbox(tools, card.key, id))}
    />
  );
}

interface MailCredentialSlotProps {
  /** The id of the chosen credential, or an empty text. */
  value: string;
  read: CredentialChoicesRead;
  disabled: boolean;
  /**
   * Gets an empty text when the choice is cleared, never null.
   */
  onChange: (id: string) => void;
}

function MailCredentialSlot({ value, read, disabled, onChange }: MailCredentialSlotProps) {
  const { picker, lines } = mailboxSlotOf(value, read);
  // The kind is the key of a line, so `lines` must not hold the same kind twice.
  return (
    <Label label={MAILBOX_LABEL} size="xs" data-test="mail-credential-slot">
      {picker && (
        <SelectGroup
          {...picker}
          aria-label={MAILBOX_LABEL}
          placeholder={MAILBOX_PLACEHOLDER}
          clearable
          disabled={disabled}
          data-test="mail-credential-picker"
          onChange={(id) => onChange(String(id ?? ''))}
        />
      )}
      {lines.map(({ kind, words }) => (
        <StatusText key={kind} tone={LINE_TONES[kind]} size="xs">
          {words}
        </StatusText>
      ))}
    </Label>
  );
}
