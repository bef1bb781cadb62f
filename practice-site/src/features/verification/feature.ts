/*
 * Plays the sending and checking of codes for email and phone without storing a code: the checks
 * compare with PRACTICE_CODE and record the result on the person. For the phone the order matters,
 * since the send step stores the number that the check step requires.
 */
import {
  checkEmailCodeEndpoint,
  checkPhoneCodeEndpoint,
  sendEmailCodeEndpoint,
  sendPhoneCodeEndpoint,
} from '@velmora/core/verification/verification-requests';
import { defineFeature } from '../../kit/feature';
import { invalid } from '../../kit/refusal';
import { serve } from '../../kit/serve';

/** The practice site sends no emails and no messages, so every code is this one. */
export const PRACTICE_CODE = '123456';

export default defineFeature({
  routes: [
    serve(sendEmailCodeEndpoint, ({ person }) => done(`驗證信已寄到 ${person.email}`)),

    serve(checkEmailCodeEndpoint, ({ person, body }, { tables }) => {
      // Once the email is verified, a repeated check succeeds whatever the code.
      if (!person.emailVerified && body.code !== PRACTICE_CODE) return wrongCode();
      tables.people.patch(person.id, { emailVerified: true });
      return done('電子郵件已驗證');
    }),

    serve(sendPhoneCodeEndpoint, ({ person, body: { phone } }, { tables }) => {
      // A plus and 7 to 15 digits, with no spaces or dashes.
      if (!/^\+\d{7,15}$/.test(phone)) return invalid({ phone: ['這不是有效的手機號碼。'] });
      tables.people.patch(person.id, { phone });
      return done(`驗證碼已發送到 ${phone}`);
    }),

    serve(checkPhoneCodeEndpoint, ({ person, body }, { tables }) => {
      if (body.code !== PRACTICE_CODE || person.phone === null) return wrongCode();
      tables.people.patch(person.id, { phoneVerificationRequired: false });
      return done('手機已驗證');
    }),
  ],
});

const done = (message: string) => ({ success: true, message });
/**
 * The handlers return this refusal before their patch, so a wrong code changes no row.
 */
const wrongCode = () => invalid({ code: [`驗證碼不正確（練習用的驗證碼是 ${PRACTICE_CODE}）。`] });
