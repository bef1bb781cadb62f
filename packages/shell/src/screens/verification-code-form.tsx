import { cn } from '@velmora/core/look/cn';
import { pasteInstead } from '@velmora/core/web/keyboard/write-as-typed';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useId, type FormEvent } from 'react';
import { VerificationMessage } from './verification-message';

export interface VerificationCodeFormProps {
  code: string;
  setCode(code: string): void;
  isChecking: boolean;
  checkMessage: string;
  check(): Promise<void>;
  autoFocus?: boolean;
}

/** The text box for the code that the site has sent, and the button that checks it. */
export function VerificationCodeForm(props: VerificationCodeFormProps) {
  const { code, setCode, isChecking, checkMessage, check, autoFocus } = props;
  const boxId = useId();
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void check();
  };
  return (
    <form className="flex flex-col gap-4" onSubmit={submit}>
      <Label label="輸入驗證碼" htmlFor={boxId}>
        <TextInput
          id={boxId}
          autoFocus={autoFocus}
          inputMode="numeric"
          autoComplete="one-time-code"
          maxLength={6}
          placeholder="6 位數字"
          // Not disabled, because it would lose the focus, and after a refusal the person continues to type.
          readOnly={isChecking}
          onPaste={(event) => {
            // Messages write a code as "123 456", and the browser would cut off its last digit.
            event.preventDefault();
            const words = event.clipboardData.getData('text/plain');
            pasteInstead(event.currentTarget, words.replace(/[\s-]/g, ''));
          }}
          aria-invalid={checkMessage !== ''}
          className={cn(checkMessage && 'border-danger')}
          value={code}
          onChange={(value) => setCode(String(value))}
        />
        <VerificationMessage message={checkMessage} failed />
      </Label>
      <Button type="submit" className="w-full" disabled={isChecking || code.trim() === ''}>
        {isChecking ? '驗證中…' : '確認'}
      </Button>
    </form>
  );
}
