import { COUNTRY_CODES } from './country-codes';

/** Where a phone form starts when no number is stored. */
export const DEFAULT_COUNTRY_CODE = '+886';

/** One number in E.164 form, or the empty text when the local number holds no digit worth keeping. */
export function combinePhone(countryCode: string, localNumber: string): string {
  // A Chinese input method may type digits of full width.
  const digits = localNumber
    .normalize('NFKC')
    .replace(/[^0-9]/g, '')
    .replace(/^0+/, '');
  return digits && countryCode + digits;
}

export interface PhoneFields {
  countryCode: string;
  localNumber: string;
}

/** The two fields of a stored number. */
export function splitPhone(phone: string | null): PhoneFields {
  if (!phone) return { countryCode: DEFAULT_COUNTRY_CODE, localNumber: '' };
  const countryCode = COUNTRY_CODES.find(({ code }) => phone.startsWith(code))?.code;
  if (countryCode) return { countryCode, localNumber: phone.slice(countryCode.length) };
  return { countryCode: DEFAULT_COUNTRY_CODE, localNumber: phone.replace(/^\+/, '') };
}
