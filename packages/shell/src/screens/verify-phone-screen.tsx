/*
 * Asks for a phone number, has a code sent to it and then checks the code that the person types.
 * One usePhoneVerification call holds the state of both steps, and its result is spread into the
 * send button and the code form. The code form appears below the number form once hasSent is true,
 * so the number can still be changed and sent again.
 */
import { COUNTRY_CODES } from '@velmora/core/verification/country-codes';
import type { VerificationResult } from '@velmora/core/verification/verification-requests';
import { usePhoneVerification } from '@velmora/hooks/verification/use-phone-verification';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useId, type FormEvent } from 'react';
import { VerificationCodeForm } from './verification-code-form';
import { VerificationMessage } from './verification-message';
import { VerificationScreen } from './verification-screen';

/**
 * Built once when the module loads, so each render passes the same array to the select.
 */
const COUNTRY_OPTIONS = COUNTRY_CODES.map(({ code, label }) => ({ value: code, label }));

export interface VerifyPhoneScreenProps {
  /** Gets the number in E.164 format. */
  sendCode(phone: string): Promise<VerificationResult>;
  checkCode(code: string): Promise<VerificationResult>;
  onVerified(): void;
  onSignOut(): void;
}

export function VerifyPhoneScreen({ sendCode, checkCode, onVerified, onSignOut }: VerifyPhoneScreenProps) {
  // Both requests go through this hook, which calls onVerified after an accepted code. The screen
  // itself never looks at a VerificationResult.
  const phone = usePhoneVerification({ phone: null, send: sendCode, check: checkCode, onVerified });
  const { countryCode, setCountryCode, localNumber, setLocalNumber, hasSent, isSending } = phone;
  const numberId = useId();
  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew, which would
    // lose the typed number.
    event.preventDefault();
    void phone.send();
  };
  // The number and the code have separate forms, one after the other, because HTML forbids nesting
  // them and Enter must submit only the step that has the focus. The code form is mounted only
  // after a sending, so its autoFocus moves the focus on at that moment.
  return (
    <VerificationScreen
      testId="verify-phone-screen"
      title="請先驗證手機"
      description="以手機簡訊驗證你的身分。"
      onSignOut={onSignOut}
    >
      <form className="flex flex-col gap-4" onSubmit={submit}>
        <Label label="手機號碼" htmlFor={numberId}>
          <div className="flex gap-2">
            <div className="w-36 shrink-0">
              <SelectGroup
                aria-label="國碼"
                value={countryCode}
                options={COUNTRY_OPTIONS}
                onChange={(code) => typeof code === 'string' && setCountryCode(code)}
                disabled={isSending}
              />
            </div>
            <TextInput
              id={numberId}
              type="tel"
              autoComplete="tel-national"
              placeholder="0912345678"
              // Not disabled, because it would lose the focus, and after a refusal the person continues to type.
              readOnly={isSending}
              value={localNumber}
              onChange={(value) => setLocalNumber(String(value))}
            />
          </div>
        </Label>
        <SendButton {...phone} />
      </form>
      <VerificationMessage message={phone.sendMessage} failed={phone.sendFailed} />
      {hasSent && (
        <div className="border-t border-line pt-4">
          <VerificationCodeForm {...phone} autoFocus />
        </div>
      )}
    </VerificationScreen>
  );
}

/**
 * Taken from the hook's return type, so a renamed or retyped field there shows up here as a type
 * error.
 */
type SendButtonProps = Pick<
  ReturnType<typeof usePhoneVerification>,
  'hasSent' | 'isSending' | 'localNumber' | 'resendSecondsLeft'
>;

/**
 * The submit button of the number form. Before the first code it needs a number that is not blank;
 * afterwards it offers to send again and is held back by the countdown.
 */
function SendButton({ hasSent, isSending, localNumber, resendSecondsLeft }: SendButtonProps) {
  if (!hasSent) {
    return (
      <Button type="submit" className="w-full" disabled={isSending || localNumber.trim() === ''}>
        {isSending ? '發送中…' : '發送驗證碼'}
      </Button>
    );
  }
  // With 30 seconds left the label is 「重新發送 (30 秒)」 and the button is disabled. At 0 it becomes
  // 「重新發送簡訊」 and can be pressed.
  const mustWait = resendSecondsLeft > 0;
  return (
    <Button type="submit" variant="outline" className="w-full" disabled={isSending || mustWait}>
      {mustWait ? `重新發送 (${resendSecondsLeft} 秒)` : '重新發送簡訊'}
    </Button>
  );
}
