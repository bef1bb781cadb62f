import { useRefusalToast } from '@velmora/app-shared/toast/use-refusal-toast';
import {
  INVITE_CLOSE_LABEL,
  INVITE_EMAIL_PLACEHOLDER,
  INVITE_LEAD,
  INVITE_MEMBER_LABEL,
  INVITE_SEND_LABEL,
  INVITE_SENDING_LABEL,
} from '@velmora/core/settings/project/joining/joining-words';
import { useInviteForm } from '@velmora/hooks/settings/project/joining/use-invite-form';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { type SubmitEvent, useId, useRef } from 'react';
import { FailureLine } from '../../failure-line';

/** The dialog stays open after an invitation was sent, for the next address. */
export function InviteDialog({ projectId, onClose }: { projectId: string; onClose(): void }) {
  const { email, error, success, sending, maySend, isUnsent, type, submit } = useInviteForm(
    projectId,
    useRefusalToast(),
  );
  const formId = useId();
  const box = useRef<HTMLInputElement>(null);

  function send(event: SubmitEvent): void {
    event.preventDefault();
    // The button is disabled while the invitation is being sent, and the next address can be typed meanwhile.
    box.current?.focus();
    void submit();
  }

  return (
    <ModalShell
      title={INVITE_MEMBER_LABEL}
      onClose={onClose}
      unsaved={isUnsent}
      handlesTypedText
      widthClass="max-w-md"
      footer={
        <>
          <Button variant="outline" onClick={onClose}>
            {INVITE_CLOSE_LABEL}
          </Button>
          <Button type="submit" form={formId} disabled={!maySend}>
            {sending ? INVITE_SENDING_LABEL : INVITE_SEND_LABEL}
          </Button>
        </>
      }
    >
      {/* The browser's own message about an invalid address would be in the language of the computer. */}
      <form id={formId} noValidate className="space-y-3" onSubmit={send}>
        <p>{INVITE_LEAD}</p>
        <TextInput
          ref={box}
          // An input with the type "email" would change a Chinese domain to "xn--…".
          inputMode="email"
          spellCheck={false}
          autoComplete="off"
          aria-label={INVITE_EMAIL_PLACEHOLDER}
          placeholder={INVITE_EMAIL_PLACEHOLDER}
          value={email}
          onChange={(value) => type(String(value))}
        />
        <FailureLine words={error} />
        {success && (
          <p role="status" className="flex items-center gap-1.5 wrap-anywhere text-success-ink">
            <Icon name="check" />
            {success}
          </p>
        )}
      </form>
    </ModalShell>
  );
}
