import { parseExactJson } from '@velmora/core/json/long-number';
import { refusal } from '../kit/refusal';
import { unfoldBrackets } from '../kit/unfold-brackets';

/** Parses a JSON body or a form. Any other body counts as empty, and its route reads the bytes. */
export async function parseBody(bytes: Buffer<ArrayBuffer>, type: string): Promise<Record<string, unknown>> {
  if (bytes.length === 0) return {};
  try {
    if (type.startsWith('application/json')) {
      const value = parseExactJson(bytes.toString());
      return typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {};
    }
    if (/^(multipart\/form-data|application\/x-www-form-urlencoded)/.test(type))
      return unfoldBrackets(await new Response(bytes, { headers: { 'content-type': type } }).formData());
    return {};
  } catch {
    throw refusal(400, 'Bad Request');
  }
}
