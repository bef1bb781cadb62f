import { COUNTRY_CODES } from './country-codes';

/** Where a phone form starts when no number is stored. */
export const DEFAULT_COUNTRY_CODE = '+886';

/**
 * One number in E.164 form, or the empty text when the local number holds no digit worth keeping. A number pasted with
 * its own country code keeps that one.
 */
export function combinePhone(countryCode: string, localNumber: string): string {
  // A Chinese input method may type digits of full width.
  const typed = localNumber.normalize('NFKC').trim();
  const digits = typed.replace(/[^0-9]/g, '');
  if (!/^[^0-9]*\+/.test(typed)) return joined(countryCode, digits);
  const ownCode = countryCodeOf(`+${digits}`);
  return ownCode ? joined(ownCode, digits.slice(ownCode.length - 1)) : joined('+', digits);
}

const joined = (code: string, digits: string) => {
  const kept = digits.replace(/^0+/, '');
  return kept && code + kept;
};

const countryCodeOf = (phone: string) => COUNTRY_CODES.find(({ code }) => phone.startsWith(code))?.code;

export interface PhoneFields {
  countryCode: string;
  localNumber: string;
}

/** The two fields of a stored number. */
export function splitPhone(phone: string | null): PhoneFields {
  if (!phone) return { countryCode: DEFAULT_COUNTRY_CODE, localNumber: '' };
  const countryCode = countryCodeOf(phone);
  if (countryCode) return { countryCode, localNumber: phone.slice(countryCode.length) };
  return { countryCode: DEFAULT_COUNTRY_CODE, localNumber: phone.replace(/^\+/, '') };
}
