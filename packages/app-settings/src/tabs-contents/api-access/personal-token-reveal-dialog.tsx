/*
 * Reveals a token right after it was created and offers to copy it. Until the person has copied
 * it, the dialog counts as unsaved, so that closing it raises a question first. The token comes in
 * as a prop and is not put into any state here.
 */
import {
  PERSONAL_TOKEN_BEARER_HOW,
  PERSONAL_TOKEN_COPIED,
  PERSONAL_TOKEN_COPY,
  PERSONAL_TOKEN_REVEAL_DONE,
  PERSONAL_TOKEN_REVEAL_TITLE,
  PERSONAL_TOKEN_SHOWN_ONCE,
} from '@velmora/core/settings/api-access/api-access-words';
import { useCopy } from '@velmora/hooks/shared/use-copy';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useState } from 'react';

export interface PersonalTokenRevealDialogProps {
  token: string;
  onClose(): void;
}

/** Shows a new token. It is never shown again. */
export function PersonalTokenRevealDialog({ token, onClose }: PersonalTokenRevealDialogProps) {
  const { copy, justCopied } = useCopy();
  // Stays true once it is set, unlike `justCopied`, which only changes the label of the button for
  // a moment.
  const [isCopied, setIsCopied] = useState(false);
  const copyToken = async () => {
    // A copy that fails leaves the dialog unsaved, so the question still comes.
    if (await copy(token)) setIsCopied(true);
  };
  // Copying the selected text by hand counts as well, through `onCopy` on the code element.
  return (
    <ModalShell
      title={PERSONAL_TOKEN_REVEAL_TITLE}
      onClose={onClose}
      unsaved={!isCopied}
      bodyClass="space-y-4 p-4"
      footer={<Button onClick={onClose}>{PERSONAL_TOKEN_REVEAL_DONE}</Button>}
    >
      <StatusText tone="warning">{PERSONAL_TOKEN_SHOWN_ONCE}</StatusText>
      <div className="flex items-start gap-2">
        <code
          className="min-w-0 flex-1 rounded-md bg-surface px-2.5 py-2 font-mono text-code break-all select-all"
          onCopy={() => setIsCopied(true)}
        >
          {token}
        </code>
        <Button variant="outline" onClick={() => void copyToken()}>
          {justCopied() ? PERSONAL_TOKEN_COPIED : PERSONAL_TOKEN_COPY}
        </Button>
      </div>
      <StatusText>{PERSONAL_TOKEN_BEARER_HOW}</StatusText>
    </ModalShell>
  );
}
