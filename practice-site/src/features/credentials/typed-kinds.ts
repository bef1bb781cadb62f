/*
 * Defines the kinds of credential that are typed into a form, and checks what was typed against
 * them. The same field definitions are sent to the browser by the kinds route and read by
 * checkedData, so a new field or option here changes both the form and the check.
 */
import { MODEL_LAB_NAMES } from '@velmora/core/ai-agent/settings/models/model-picks';
import type { credentialEndpoints } from '@velmora/core/credentials/credential-requests';
import { invalid } from '../../kit/refusal';
import type { ReplyOf } from '../../kit/serve';

type Kind = ReplyOf<typeof credentialEndpoints.kinds>['data'][number];

/** The kinds that a person types. Each key of a model lab is a kind of its own. */
export const TYPED_KINDS: Kind[] = [
  {
    value: 'headerAuth',
    label: 'API 金鑰',
    note: '金鑰會放在請求的標頭裡，例如 Authorization。',
    fields: [
      { key: 'name', label: '標頭名稱' },
      { key: 'value', label: '金鑰', secret: true },
    ],
  },
  {
    value: 'mail',
    label: '電子郵件',
    note: '用來寄出電子郵件。',
    fields: [
      { key: 'host', label: '寄件伺服器' },
      { key: 'port', label: '連接埠', kind: 'number', optional: true },
      {
        key: 'encryption',
        label: '加密',
        kind: 'select',
        optional: true,
        options: [
          { value: 'tls', label: 'TLS' },
          { value: 'starttls', label: 'STARTTLS' },
        ],
      },
      { key: 'username', label: '帳號' },
      { key: 'password', label: '密碼', secret: true },
    ],
  },
  ...Object.entries(MODEL_LAB_NAMES).map(([value, lab]): Kind => ({
    value,
    label: `${lab} 金鑰`,
    fields: [{ key: 'key', label: '金鑰', secret: true }],
  })),
];

const LONGEST_TEXT = 5000;

/**
 * Returns undefined for connected accounts and pages, which callers use to tell them from typed
 * kinds.
 */
export const typedKindOf = (type: string) => TYPED_KINDS.find(({ value }) => value === type);

/** Returns the values of the kind's own inputs, without anything else that was sent, or throws a 422. */
export function checkedData(type: string, sent: Record<string, string>): Record<string, string> {
  const boxes = typedKindOf(type)?.fields;
  if (!boxes) throw invalid({ type: ['不認得這種憑證。'] });
  // Built from the kind's fields rather than from what was sent, which is what drops unknown keys.
  return Object.fromEntries(
    boxes.map(({ key, label, kind, options, optional }) => {
      // A missing value counts as empty. An empty optional one skips the number and option checks
      // and is stored as empty text.
      const text = sent[key] ?? '';
      const refuse = (why: string) => invalid({ [`data.${key}`]: [`「${label}」${why}`] });
      if (text === '' && !optional) throw refuse('不能空白。');
      if (text.length > LONGEST_TEXT) throw refuse(`最多 ${LONGEST_TEXT} 個字。`);
      // Accepts digits only: "587" passes, while "58a", "-1" and "5.5" are refused under the key
      // data.port.
      if (kind === 'number' && text !== '' && !/^\d+$/.test(text)) throw refuse('要是數字。');
      if (kind === 'select' && text !== '' && !options?.some(({ value }) => String(value) === text))
        throw refuse('沒有這個選項。');
      return [key, text];
    }),
  );
}
