const NUMBER = /^\s*[-+]?(\d+(?:\.\d*)?|\.\d+)(e[-+]?\d+)?\s*$/i;

/** A number with at most this many digits is stored exactly. */
const SAFE_DIGITS = 15;
/** Other programs write fractions with up to this many digits, as 0.10000000000000001 for 0.1. */
const WRITTEN_DIGITS = 17;

/** Whether a text is a number that JavaScript would round, such as an order number with 19 digits. */
export function isLongNumber(text: string): boolean {
  if (!NUMBER.test(text)) return false;
  const digits = digitsOf(text);
  const number = Number(text);
  if (!Number.isFinite(number) || (number === 0) !== (digits === '')) return true;
  if (digits.length <= SAFE_DIGITS) return false;
  if (digitsOf(String(number)) === digits) return false;
  const isPart = !Number.isInteger(number) && digits.length <= WRITTEN_DIGITS;
  return !isPart || digitsOf(number.toPrecision(digits.length)) !== digits;
}

/** The number in a text. Null if the text is not a number, or if the number would be rounded. */
export const exactNumber = (text: string): number | null =>
  NUMBER.test(text) && !isLongNumber(text) ? Number(text) : null;

/** The digits without zeros at either end, which do not affect the precision. */
function digitsOf(number: string): string {
  const [written = ''] = number.toLowerCase().split('e');
  const digits = written.replaceAll(/\D/g, '').replace(/^0+/, '');
  let end = digits.length;
  while (digits[end - 1] === '0') end -= 1;
  return digits.slice(0, end);
}
