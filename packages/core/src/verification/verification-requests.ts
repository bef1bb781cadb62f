import { firstFieldError } from '../http/failure-lines';
import { HttpError, type HttpClient } from '../http/http-client';
import { isFilledText } from '../is-filled-text';
import { isRecord } from '../is-record';

export interface VerificationResult {
  success: boolean;
  /** The words to show. */
  message: string;
}

export const VERIFICATION_FALLBACK_MESSAGE = '發生錯誤，請稍後再試';

export const EMAIL_VERIFICATION_SEND_PATH = '/workspace/api/email-verification/send';
export const EMAIL_VERIFICATION_CHECK_PATH = '/workspace/api/email-verification/check';
export const PHONE_VERIFY_SEND_PATH = '/workspace/api/phone-verify/send';
export const PHONE_VERIFY_CHECK_PATH = '/workspace/api/phone-verify/check';

type Http = Pick<HttpClient, 'json'>;

export const resendVerificationEmail = (http: Http) => ask(http, EMAIL_VERIFICATION_SEND_PATH, {});

export const checkEmailVerifyCode = (http: Http, code: string) =>
  ask(http, EMAIL_VERIFICATION_CHECK_PATH, { code });

/** `phone` is a number in E.164 form, to which the site sends the code. */
export const sendPhoneVerifyCode = (http: Http, phone: string) =>
  ask(http, PHONE_VERIFY_SEND_PATH, { phone });

export const checkPhoneVerifyCode = (http: Http, code: string) =>
  ask(http, PHONE_VERIFY_CHECK_PATH, { code });

/** A refusal of the site is an answer too; only a request that no server answered rejects. */
async function ask(http: Http, path: string, json: Record<string, string>): Promise<VerificationResult> {
  try {
    return readVerificationResult(true, await http.json(path, { method: 'POST', json }));
  } catch (error) {
    if (!(error instanceof HttpError)) throw error;
    return readVerificationResult(false, error.data ?? { message: error.message });
  }
}

/** `ok`: whether the answer's status was a success. */
export function readVerificationResult(ok: boolean, body: unknown): VerificationResult {
  const { success, message, errors } = isRecord(body) ? body : {};
  return {
    success: ok && success === true,
    message: [firstFieldError(errors), message].find(isFilledText) ?? VERIFICATION_FALLBACK_MESSAGE,
  };
}
