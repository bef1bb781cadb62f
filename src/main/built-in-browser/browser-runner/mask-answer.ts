import { websiteOf, hidesItsWebsite } from '@velmora/core/browser-request/website-of';
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import { isRecord } from '@velmora/core/value/is-record';
import { isReturnAddress } from '../../sign-in/sign-in-receiver';
import type { BrowserTabPage } from '../tab-page/chrome-tab-page';
import { type Mask, maskAnywhere } from '../page-reading/mask-secrets';

const queryOf = (value: string) => new URLSearchParams({ '': value }).toString().slice(1);

/** A field can hold half an emoji. Browsers replace it in an address, but `encodeURI` throws. */
function inAddresses(value: string): string[] {
  const whole = value.toWellFormed();
  return [value, encodeURI(whole), encodeURIComponent(whole), queryOf(whole)];
}

/**
 * Hides the values of secret fields in the parts of an answer that are not the page's own text: its address, its
 * title and the text of its dialogs. A page, or the address of a form, may repeat a password there.
 */
export function maskAnswer(answer: RequestAnswer, secrets: readonly string[]): RequestAnswer {
  if (secrets.length === 0 || !answer.result) return answer;
  const mask = maskAnywhere(secrets);
  const maskInAddress = maskAnywhere(secrets.flatMap(inAddresses));
  return { ...answer, result: maskFields(answer.result, mask, maskInAddress) };
}

function maskFields(fields: Readonly<Record<string, unknown>>, mask: Mask, maskInAddress: Mask) {
  const masked: Record<string, unknown> = { ...fields };
  for (const key of ['message', 'title'])
    if (typeof fields[key] === 'string') masked[key] = mask(fields[key]);
  if (typeof fields.url === 'string') masked.url = maskAddress(fields.url, maskInAddress);
  if (Array.isArray(fields.tabs))
    masked.tabs = fields.tabs.map((tab: unknown) =>
      isRecord(tab) ? maskFields(tab, mask, maskInAddress) : tab,
    );
  return masked;
}

/** Keeps the website's name, because the person's permissions depend on it. */
function maskAddress(address: string, mask: Mask): string {
  const origin = /^[a-z]+:\/\/[^/?#]*/i.exec(address)?.[0] ?? '';
  return origin + mask(address.slice(origin.length));
}

/**
 * Removes everything but the website from what an answer tells about a page that the person has not approved. Any page
 * can send its tab to a sign-in, and the address to which that returns can contain a code that opens the person's
 * account. The program's own sign-in returns to this computer, where the person may have approved a page that they
 * develop.
 */
export function withoutUnapproved(
  answer: RequestAnswer,
  approvedWebsites: ReadonlySet<string>,
): RequestAnswer {
  const shorten = (fields: Readonly<Record<string, unknown>>) => {
    const { url } = fields;
    if (typeof url !== 'string') return fields;
    const website = websiteOf(url);
    const isApproved = website === null ? !hidesItsWebsite(url) : approvedWebsites.has(website);
    if (isApproved && !isReturnAddress(url)) return fields;
    return { ...fields, url: websiteAddressOf(url), ...('title' in fields && { title: '' }) };
  };
  const { tabs, ...result } = answer.result ?? {};
  return {
    ...answer,
    result: {
      ...shorten(result),
      ...(Array.isArray(tabs) && { tabs: tabs.map((tab: unknown) => (isRecord(tab) ? shorten(tab) : tab)) }),
    },
  };
}

/** Adds what the dialog says for which the request has failed, if the person has approved its website. */
export function withDialogWords(
  answer: RequestAnswer,
  pages: readonly Pick<BrowserTabPage, 'holdups'>[],
  approvedWebsites: ReadonlySet<string>,
): RequestAnswer {
  const message = answer.result?.message;
  if (typeof message !== 'string') return answer;
  const dialog = pages.map(({ holdups }) => holdups.dialog()).find((open) => open?.notice === message);
  if (!dialog?.says || dialog.website === null || !approvedWebsites.has(dialog.website)) return answer;
  return {
    ...answer,
    result: { ...answer.result, message: `${message} It says: ${JSON.stringify(dialog.says)}` },
  };
}

function websiteAddressOf(address: string): string {
  const { origin, protocol, host } = new URL(address);
  return `${origin === 'null' ? `${protocol}//${host}` : origin}/`;
}
