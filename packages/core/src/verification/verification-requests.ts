import * as v from 'valibot';
import { call, endpoint, lenientOptional } from '../http/endpoint';
import { firstFieldError } from '../http/failure-lines';
import { HttpError, type HttpClient } from '../http/http-client';
import { mayHaveBeenDone } from '../http/request-failures';
import { isFilledText } from '../text/is-filled-text';

export interface VerificationResult {
  success: boolean;
  /** The message for the person. */
  message: string;
}

export const VERIFICATION_FALLBACK_MESSAGE = '發生錯誤，請稍後再試';

export const EMAIL_VERIFICATION_SEND_PATH = '/workspace/api/email-verification/send';
export const EMAIL_VERIFICATION_CHECK_PATH = '/workspace/api/email-verification/check';
export const PHONE_VERIFY_SEND_PATH = '/workspace/api/phone-verify/send';
export const PHONE_VERIFY_CHECK_PATH = '/workspace/api/phone-verify/check';

const outcomeShape = v.fallback(
  v.object({
    success: lenientOptional(v.boolean()),
    message: lenientOptional(v.string()),
    errors: v.optional(v.unknown()),
  }),
  {},
);
const codeShape = v.object({ code: v.string() });

/** The site accepts the right code again, so the request can be repeated. */
const checkCodeEndpoint = <Path extends string>(path: Path) =>
  endpoint({ method: 'POST', path, body: codeShape, whenLost: 'again', does: 'set', answer: outcomeShape });

// Only the person can see whether a code has arrived.
export const sendEmailCodeEndpoint = endpoint({
  method: 'POST',
  path: EMAIL_VERIFICATION_SEND_PATH,
  whenLost: 'unsure',
  answer: outcomeShape,
});
export const checkEmailCodeEndpoint = checkCodeEndpoint(EMAIL_VERIFICATION_CHECK_PATH);
export const sendPhoneCodeEndpoint = endpoint({
  method: 'POST',
  path: PHONE_VERIFY_SEND_PATH,
  body: v.object({ phone: v.string() }),
  whenLost: 'unsure',
  answer: outcomeShape,
});
export const checkPhoneCodeEndpoint = checkCodeEndpoint(PHONE_VERIFY_CHECK_PATH);

type Http = Pick<HttpClient, 'json'>;

export const resendVerificationEmail = (http: Http) => resultOf(call(http, sendEmailCodeEndpoint));

export const checkEmailVerifyCode = (http: Http, code: string) =>
  resultOf(call(http, checkEmailCodeEndpoint, { body: { code } }));

/** `phone` is the number in E.164 format to which the code is sent. */
export const sendPhoneVerifyCode = (http: Http, phone: string) =>
  resultOf(call(http, sendPhoneCodeEndpoint, { body: { phone } }));

export const checkPhoneVerifyCode = (http: Http, code: string) =>
  resultOf(call(http, checkPhoneCodeEndpoint, { body: { code } }));

/** Resolves also if the site refuses. Rejects only if no server responded. */
async function resultOf(request: Promise<unknown>): Promise<VerificationResult> {
  try {
    return readVerificationResult(true, await request);
  } catch (error) {
    if (!(error instanceof HttpError) || mayHaveBeenDone(error)) throw error;
    return readVerificationResult(false, error.data ?? { message: error.message });
  }
}

/** `ok` tells whether the response had a success status. */
export function readVerificationResult(ok: boolean, body: unknown): VerificationResult {
  const { success, message, errors } = v.parse(outcomeShape, body);
  return {
    success: ok && success === true,
    message: [firstFieldError(errors), message].find(isFilledText) ?? VERIFICATION_FALLBACK_MESSAGE,
  };
}
