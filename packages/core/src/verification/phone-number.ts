import { COUNTRY_CODES } from './country-codes';

/** The initial country code if no number is stored. */
export const DEFAULT_COUNTRY_CODE = '+886';

/**
 * The complete number in E.164 format. Empty if there are no digits. If a number was pasted with a country code, that
 * code is used.
 */
export function combinePhone(countryCode: string, localNumber: string): string {
  // Chinese input methods may type full-width digits.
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

/** Splits a stored number for the two fields of the form. */
export function splitPhone(phone: string | null): PhoneFields {
  if (!phone) return { countryCode: DEFAULT_COUNTRY_CODE, localNumber: '' };
  const countryCode = countryCodeOf(phone);
  if (countryCode) return { countryCode, localNumber: phone.slice(countryCode.length) };
  return { countryCode: DEFAULT_COUNTRY_CODE, localNumber: phone.replace(/^\+/, '') };
}
