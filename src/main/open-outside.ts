import { opensOutside } from '@velmora/core/text/is-web-address';

export type OpenOutside = (address: string) => void;

/**
 * Opens web addresses in the computer's own browser, and mail and telephone addresses in the program that the
 * computer uses for them. Other addresses are ignored, because they could start any program.
 */
export function createOpenOutside(open: (address: string) => Promise<void>): OpenOutside {
  return (address) => {
    if (!opensOutside(address)) return;
    open(withoutAttachments(address)).catch((error: unknown) =>
      console.warn('The address could not be opened.', error),
    );
  };
}

const TEXT_FIELDS = ['subject', 'body', 'in-reply-to'];
const RECIPIENT_FIELDS = ['to', 'cc', 'bcc'];

/**
 * Some mail programs attach the person's files that a mail address names, and anybody may have written the link. On Linux,
 * a script hands the parts of the address on to the mail program. For it, a part can also end at an "&" before the "?", at a
 * comma, and at a quote behind a recipient.
 */
function withoutAttachments(address: string): string {
  const [start = '', ...query] = address.split('?');
  if (!/^\s*mailto:/i.test(start)) return address;
  const fields = query
    .join('?')
    .split('&')
    .flatMap((field) => {
      const name = field.split('=', 1)[0]!.toLowerCase();
      if (RECIPIENT_FIELDS.includes(name)) return withPlainRecipients(field);
      return TEXT_FIELDS.includes(name) ? encoded(field, /[,\\]/g) : [];
    });
  return withPlainRecipients(start) + (fields.length > 0 ? `?${fields.join('&')}` : '');
}

/** Keeps the quote in o'brien@example.com. */
const withPlainRecipients = (recipients: string) =>
  encoded(recipients, /[&\\]/g).replace(/(?:'|%27)(?![a-z\d])/gi, '');

const encoded = (text: string, signs: RegExp) => text.replace(signs, (sign) => encodeURIComponent(sign));
