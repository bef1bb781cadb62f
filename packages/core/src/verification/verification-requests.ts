import * as v from 'valibot';
import { call, endpoint, orAbsent } from '../http/endpoint';
import { firstFieldError } from '../http/failure-lines';
import { HttpError, type HttpClient } from '../http/http-client';
import { isFilledText } from '../is-filled-text';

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

const Outcome = v.fallback(
  v.object({
    success: orAbsent(v.boolean()),
    message: orAbsent(v.string()),
    errors: v.optional(v.unknown()),
  }),
  {},
);
const Code = v.object({ code: v.string() });

const step = <Path extends string, Body extends v.GenericSchema>(path: Path, body: Body) =>
  endpoint({ method: 'POST', path, body, answer: Outcome });

export const sendEmailCode = step(EMAIL_VERIFICATION_SEND_PATH, v.object({}));
export const checkEmailCode = step(EMAIL_VERIFICATION_CHECK_PATH, Code);
export const sendPhoneCode = step(PHONE_VERIFY_SEND_PATH, v.object({ phone: v.string() }));
export const checkPhoneCode = step(PHONE_VERIFY_CHECK_PATH, Code);

type Http = Pick<HttpClient, 'json'>;

export const resendVerificationEmail = (http: Http) => resultOf(call(http, sendEmailCode, { body: {} }));

export const checkEmailVerifyCode = (http: Http, code: string) =>
  resultOf(call(http, checkEmailCode, { body: { code } }));

/** `phone` is a number in E.164 form, to which the site sends the code. */
export const sendPhoneVerifyCode = (http: Http, phone: string) =>
  resultOf(call(http, sendPhoneCode, { body: { phone } }));

export const checkPhoneVerifyCode = (http: Http, code: string) =>
  resultOf(call(http, checkPhoneCode, { body: { code } }));

/** A refusal of the site is a result too; only a request that no server answered rejects. */
async function resultOf(request: Promise<unknown>): Promise<VerificationResult> {
  try {
    return readVerificationResult(true, await request);
  } catch (error) {
    if (!(error instanceof HttpError)) throw error;
    return readVerificationResult(false, error.data ?? { message: error.message });
  }
}

/** `ok`: whether the answer's status was a success. */
export function readVerificationResult(ok: boolean, body: unknown): VerificationResult {
  const { success, message, errors } = v.parse(Outcome, body);
  return {
    success: ok && success === true,
    message: [firstFieldError(errors), message].find(isFilledText) ?? VERIFICATION_FALLBACK_MESSAGE,
  };
}
