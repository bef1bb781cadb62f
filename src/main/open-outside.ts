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
 * Removes the fields that name files to attach. Some mail programs would attach these files of the person, and anybody
 * may have written the link. On Linux, a script passes the parts of the address to the mail program. It also ends a
 * part at an "&" before the "?", at a comma, and at a quote after a recipient.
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
