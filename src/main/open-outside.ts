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

const MAIL_FIELDS = ['to', 'cc', 'bcc', 'subject', 'body', 'in-reply-to'];

/** Some mail programs attach the person's files that a mail address names, and anybody may have written the link. */
function withoutAttachments(address: string): string {
  const [start = '', ...query] = address.split('?');
  if (!/^\s*mailto:/i.test(start) || query.length === 0) return address;
  const isPlain = (field: string) => MAIL_FIELDS.includes(field.split('=', 1)[0]!.toLowerCase());
  return `${start}?${query.join('?').split('&').filter(isPlain).join('&')}`;
}
