/*
 * Confirms a person's email address and phone number, each with a send step and a check step. A
 * right code changes the flags on the person's row, which the start-up answer reports.
 */
import { invalid, type Route, type SiteAnswer } from '../route';

/** The practice site sends no emails and no messages, so every code is this one. */
export const PRACTICE_CODE = '123456';

const done = (message: string): SiteAnswer => ({ body: { success: true, message } });
const wrongCode = () => invalid({ code: [`驗證碼不正確（練習用的驗證碼是 ${PRACTICE_CODE}）。`] });

export const verificationRoutes: Route[] = [
  {
    method: 'POST',
    path: '/workspace/api/email-verification/send',
    answer: ({ person }) => done(`驗證信已寄到 ${person.email}`),
  },
  {
    method: 'POST',
    path: '/workspace/api/email-verification/check',
    answer({ person, body }, site) {
      // The comparison is strict, so a JSON number with the same digits is refused.
      if (body.code !== PRACTICE_CODE) return wrongCode();
      site.tables.people.patch(person.id, { emailVerified: true });
      return done('電子郵件已驗證');
    },
  },
  {
    method: 'POST',
    path: '/workspace/api/phone-verify/send',
    answer({ person, body }, site) {
      const { phone } = body;
      // Asks for a plus sign and 7 to 15 digits: '+1234567' passes, '1234567' and '+123 4567' do
      // not.
      if (typeof phone !== 'string' || !/^\+\d{7,15}$/.test(phone))
        return invalid({ phone: ['這不是有效的手機號碼。'] });
      // Stored before it is confirmed, because the check step looks for it on the row.
      site.tables.people.patch(person.id, { phone });
      return done(`驗證碼已發送到 ${phone}`);
    },
  },
  {
    method: 'POST',
    path: '/workspace/api/phone-verify/check',
    answer({ person, body }, site) {
      // While the stored number is null even the right code is refused, so such a person has to go
      // through the send step first.
      if (body.code !== PRACTICE_CODE || person.phone === null) return wrongCode();
      site.tables.people.patch(person.id, { phoneVerificationRequired: false });
      return done('手機已驗證');
    },
  },
];
