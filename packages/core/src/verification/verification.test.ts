/*
 * Checks how phone numbers typed or pasted into a form become one E.164 number and are split
 * again, and how answers of the site are read. The number functions and the 403 check are called
 * directly with plain values. The code check runs through a fake client that returns a prepared
 * promise, so no request leaves the test.
 */
import { expect, test } from 'vitest';
import { HttpError } from '../http/http-client';
import { COUNTRY_CODES } from './country-codes';
import { combinePhone, splitPhone } from './phone-number';
import { isPhoneVerifyRequired } from './phone-verify-required';
import { checkEmailVerifyCode } from './verification-requests';

// In the fifth row, NFKC turns the full-width plus and brackets into plain ones. The digits are
// then 8860912345678, the code +886 takes the first three, and the zero before 912 is dropped. An
// unknown code such as +999 stays part of the number.
test.each([
  ['+886', '0912 345-678', '+886912345678'],
  ['+852', '9１0(2)03x', '+852910203'],
  ['+886', '00 - 0', ''],
  ['+886', '+886912345678', '+886912345678'],
  ['+886', '（＋886）0912-345-678', '+886912345678'],
  ['+886', '+852 9123 4567', '+85291234567'],
  ['+886', '+999 1234', '+9991234'],
  ['+886', '+886', ''],
])('%s and %s give %s', (code, local, phone) => {
  expect(combinePhone(code, local)).toBe(phone);
});

test.each([
  ['+85291234567', '+852', '91234567'],
  ['+9991234', '+886', '9991234'],
  [null, '+886', ''],
])('%s is split for the two fields', (phone, countryCode, localNumber) => {
  expect(splitPhone(phone)).toEqual({ countryCode, localNumber });
});

test('no country code is the beginning of another one, so the first match is right', () => {
  const codes = COUNTRY_CODES.map(({ code }) => code);
  // The lookup takes the first code with which the number starts, so an overlap would make the
  // result depend on the order of the list.
  expect(codes.filter((code) => codes.some((other) => other !== code && code.startsWith(other)))).toEqual([]);
  expect([codes.length, COUNTRY_CODES[0]!.label]).toEqual([104, '台灣 +886']);
});

test("a refusal gives a result with the site's message, and a lost connection rejects", async () => {
  const refusal = (status: number, data: unknown) =>
    Promise.reject(new HttpError(status, `Status ${status}`, data));
  const check = (answer: Promise<unknown>) =>
    checkEmailVerifyCode({ json: <Answer>() => answer as Promise<Answer> }, '123456');

  expect(await check(Promise.resolve({ success: true, message: '好了' }))).toEqual({
    success: true,
    message: '好了',
  });
  expect(await check(Promise.resolve({}))).toEqual({ success: false, message: '發生錯誤，請稍後再試' });
  const errors = { code: ['驗證碼不正確'] };
  // The refused status outweighs `success: true` in the body, and the field error comes before the
  // general message.
  expect(await check(refusal(422, { success: true, message: 'Invalid', errors }))).toEqual({
    success: false,
    message: '驗證碼不正確',
  });
  expect(await check(refusal(500, null))).toEqual({ success: false, message: 'Status 500' });
  await expect(check(Promise.reject(new TypeError('Failed to fetch')))).rejects.toThrow(TypeError);
});

test('only a 403 with the right reason asks for the phone number', () => {
  const body = '{"message":"…","code":"phone_verification_required"}';
  expect(isPhoneVerifyRequired(403, body)).toBe(true);
  expect(isPhoneVerifyRequired(403, '{"error":"PhoneNotVerified"}')).toBe(true);
  expect(isPhoneVerifyRequired(401, body)).toBe(false);
  // The last text contains both "phone" and "verif", but its spaces make it a sentence and not a
  // code.
  for (const other of ['<html>', '{}', '{"message":"The phone of this customer is not verified."}'])
    expect(isPhoneVerifyRequired(403, other)).toBe(false);
});
