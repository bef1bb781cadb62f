/*
 * Shows the webhook address on one truncated line, with a button that copies the full address and
 * not just the visible part. The button is disabled while the address is empty.
 */
import {
  CHANNEL_WEBHOOK_LABEL,
  CHANNEL_WEBHOOK_NOTE,
  COPIED_LABEL,
  COPY_LABEL,
} from '@velmora/core/settings/chat-channels/channel-words';
import { useCopy } from '@velmora/hooks/shared/use-copy';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';

/** The address that the person has to paste into the platform's console. */
export function WebhookField({ address }: { address: string }) {
  // justCopied is a function and has to be called: the bare name would be truthy and would show
  // COPIED_LABEL all the time.
  const { copy, justCopied } = useCopy();
  return (
    <Label label={CHANNEL_WEBHOOK_LABEL}>
      <div className="flex items-center gap-2">
        <code className="min-w-0 flex-1 truncate rounded-md bg-surface-press px-2.5 py-1.5 font-mono text-xs">
          {address}
        </code>
        <Button variant="outline" disabled={address === ''} onClick={() => void copy(address)}>
          {justCopied() ? COPIED_LABEL : COPY_LABEL}
        </Button>
      </div>
      <StatusText size="xs">{CHANNEL_WEBHOOK_NOTE}</StatusText>
    </Label>
  );
}
