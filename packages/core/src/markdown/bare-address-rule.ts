import { Tokenizer, type MarkedExtension, type Tokens } from 'marked';
import { bareAddressAt, CHINESE, hrefOf } from './bare-address';

const ENDS_IN_CHINESE = new RegExp(`[${CHINESE}]$`, 'v');

/** Where a "www." directly follows Chinese text. -1 if there is none. */
function addressBehindChinese(text: string): number {
  let at = text.indexOf('www.', 1);
  while (at > 0 && /[\w.@/-]/.test(text[at - 1]!)) at = text.indexOf('www.', at + 1);
  return at > 0 && ENDS_IN_CHINESE.test(text.slice(Math.max(0, at - 2), at)) ? at : -1;
}

/** Changes the parser's rule for text, which would only stop at a "www." after a space. */
export function textBeforeAddress(tokenizer: Tokenizer, source: string): Tokens.Text | undefined {
  const textOf = (part: string) =>
    Tokenizer.prototype.inlineText.call(tokenizer, part) as Tokens.Text | undefined;
  // Most texts end much earlier. A search through the whole rest for each of them would take minutes.
  const near = addressBehindChinese(source.slice(0, 1000));
  if (near > 0) return textOf(source.slice(0, near));
  const text = textOf(source);
  const far = text ? addressBehindChinese(text.raw) : -1;
  return far > 0 ? textOf(source.slice(0, far)) : text;
}

/** Turns typed addresses into links. Apart from web addresses, these are only mail addresses. */
export const bareAddressRule: MarkedExtension = {
  tokenizer: {
    url(source) {
      const raw = bareAddressAt(source);
      if (raw === null) {
        const link = Tokenizer.prototype.url.call(this, source);
        return link?.href.startsWith('mailto:') ? link : undefined;
      }
      const tokens: Tokens.Text[] = [{ type: 'text', raw, text: raw }];
      return { type: 'link', raw, text: raw, href: hrefOf(raw), autolink: true, tokens } as Tokens.Link;
    },
    inlineText(source) {
      return textBeforeAddress(this, source);
    },
  },
};
