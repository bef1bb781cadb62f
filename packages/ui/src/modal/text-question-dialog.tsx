import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { useState } from 'react';
import { Button } from '../button/button';
import { TextInput } from '../form/text-box/text-input';
import { DisabledTooltip } from '../tooltip/disabled-tooltip';
import { ModalShell } from './modal-shell';

export interface TextQuestionDialogProps {
  title: string;
  /** It is selected at first, so that typing replaces it. */
  initialValue?: string;
  placeholder?: string;
  /** The prefix of the `data-test` values. */
  testId: string;
  /** Called with the trimmed text, or with null if it is blank or the dialog was cancelled. */
  onAnswer: (answer: string | null) => void;
  /** The reason why nothing can be confirmed. */
  confirmBlockedBy?: string | null;
  /** True while the answer is used, if the dialog stays open for another one in case that fails. */
  saving?: boolean;
}

/** Asks for one line of text. */
export function TextQuestionDialog({
  title,
  initialValue = '',
  placeholder,
  testId,
  onAnswer,
  confirmBlockedBy = null,
  saving = false,
}: TextQuestionDialogProps) {
  const [text, setText] = useState(initialValue);

  const confirm = () => {
    if (confirmBlockedBy === null) onAnswer(text.trim() || null);
  };

  return (
    <ModalShell
      title={title}
      widthClass="max-w-md"
      onClose={() => onAnswer(null)}
      saving={saving}
      footer={
        <>
          <Button variant="quiet" data-test={`${testId}-cancel`} onClick={() => onAnswer(null)}>
            取消
          </Button>
          <DisabledTooltip content={confirmBlockedBy}>
            <Button
              data-test={`${testId}-confirm`}
              disabled={saving || confirmBlockedBy !== null}
              onClick={confirm}
            >
              確定
            </Button>
          </DisabledTooltip>
        </>
      }
    >
      <div data-test={`${testId}-question`}>
        <TextInput
          aria-label={title}
          data-test={`${testId}-input`}
          placeholder={placeholder}
          value={text}
          onChange={(next) => setText(String(next))}
          onFocus={({ currentTarget }) => text === initialValue && currentTarget.select()}
          onKeyDown={(event) => {
            if (event.key !== 'Enter' || isImeKey(event.nativeEvent)) return;
            event.preventDefault();
            confirm();
          }}
        />
      </div>
    </ModalShell>
  );
}
